/** What a stand-in service gets and gives. `server.ts` reads the request, records it, applies the switches that
 *  are the same for every service and writes the answer; a service only decides what the answer is. */

import type { SandboxSettings } from "./settings.ts";

export interface Call {
  method: string;
  /** Without the query: `/v1/text-to-speech/abc`. */
  path: string;
  query: URLSearchParams;
  /** Lower-case names. */
  headers: Record<string, string>;
  body: Buffer;
  json(): unknown;
}

export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  /** Text and bytes go out as they are, a stream piece by piece, everything else as JSON. */
  body?: string | Uint8Array | AsyncIterable<string | Uint8Array> | object | null;
}

export type Service = (call: Call, sandbox: Sandbox) => Answer | Promise<Answer>;

export interface Sandbox {
  /** `http://127.0.0.1:<port>` */
  address: string;
  /** Where state that must survive a restart is kept. */
  folder: string;
  /** The addresses and keys that the studio was given. A service refuses other keys. */
  settings: SandboxSettings;
  /** Uses up one turn of a switch that is on for this endpoint, or answers nothing. */
  takeSwitch(kind: SwitchKind, endpoint: string): Switch | undefined;
  /** Passes as late as this endpoint was told to answer, mostly at once. */
  delay(endpoint: string): Promise<void>;
  /** Uses up the next queued reply for this endpoint, or answers nothing. */
  takeReply(endpoint: string): unknown;
  /** Puts a made file on the sandbox's file server and gives its address. Uploads go there too: `files.ts`. */
  publish(bytes: Uint8Array, extension: string): string;
  /** The bytes behind an address that `publish` or an upload gave, or behind a `data:` address. */
  fetchFile(url: string): Promise<Uint8Array | null>;
}

export type SwitchKind =
  /** Applied by the server: answers `status` and `body`. */
  | "fail"
  /** Applied by the server: 401, as for a token that has run out. */
  | "expired-token"
  /** Applied by the server: 503. */
  | "overloaded"
  /** Applied by the server: the connection breaks off, in the middle of a download and before any other answer.
   *  The work is done all the same. */
  | "cut"
  /** Fewer bytes of a download than announced, and only the first piece of a text that is streamed. */
  | "truncated"
  /** Applied by the server to downloads: `count` redirects in a row with `status` (302 by default). */
  | "redirect"
  /** Applied by the services. */
  | "content-refusal"
  | "likeness-refusal"
  /** The host ends a job that takes too long. */
  | "given-up"
  | "empty-result"
  | "text-only"
  | "slow"
  /** Nothing is slow any more, neither a call that waits nor one to come: no test has to guess seconds. */
  | "go-on"
  | "extension-only"
  | "auth-code";

export interface Switch {
  kind: SwitchKind;
  /** The endpoint's address from any part on (`google`, `v1/music`, `fal-ai/flux-2-pro`); absent for every one. */
  endpoint?: string;
  /** How many calls it is on for, 1 by default. */
  times?: number;
  status?: number;
  body?: unknown;
  count?: number;
  /** For "slow". */
  seconds?: number;
}
