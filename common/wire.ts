import { Packr } from "msgpackr";

/** How the window and the main process write to each other over their one socket. Bytes, dates, `undefined`
 *  and NaN survive; a rejection carries its message. */
export type Frame =
  | { kind: "request"; id: number; channel: string; argument?: unknown; about?: unknown }
  | { kind: "reply"; id: number; value?: unknown }
  | { kind: "rejection"; id: number; message: string }
  | { kind: "message"; channel: string; argument?: unknown }
  | { kind: "push"; channel: string; payload?: unknown };

/** Strings side by side are read in a third of the time, and a film is little else. */
const packr = new Packr({ structuredClone: true, moreTypes: true, bundleStrings: true });

export function packFrame(frame: Frame): Uint8Array<ArrayBuffer> {
  return packr.pack(frame) as Uint8Array<ArrayBuffer>;
}

export function unpackFrame(bytes: Uint8Array): Frame {
  return packr.unpack(bytes);
}
