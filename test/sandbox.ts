import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { createInterface } from "node:readline";
import type { Session } from "../sandbox/backend/accounts.ts";
import type { RecordedCall } from "../sandbox/record.ts";
import type { Switch } from "../sandbox/service.ts";
import type { SandboxSettings } from "../sandbox/settings.ts";
import { signIn, signUp } from "./accounts.ts";

/** What tests ask of the services, and tell them to do. */
export interface ServiceControls {
  /** What was sent, oldest first; with `about`, only the calls whose service and path contain it. */
  requests(about?: string): Promise<RecordedCall[]>;
  /** What the model host was asked to make, oldest first; with `about`, only by models whose name contains it. */
  orders(about?: string): Promise<ModelOrder[]>;
  /** Makes the next call, or the next `times` calls, of an endpoint go wrong. */
  switch(item: Switch): Promise<void>;
  /** Queues what the next call of an endpoint answers. */
  reply(endpoint: string, reply: unknown): Promise<void>;
}

/** The name of the model, and all that it was sent. */
export interface ModelOrder {
  model: string;
  prompt?: string;
  image_urls?: string[];
  [input: string]: unknown;
}

export interface TestSandbox extends ServiceControls {
  /** Everything that leads a client to the services: spread it into the environment of what you test. */
  settings: SandboxSettings;
  /** Signs a user in, with an account made for it where there is none. The model host's proxy wants the
   *  `access_token`. */
  signIn(email?: string): Promise<Session>;
  /** The token of a user who is signed in: one for all tests, since signing in takes its time. */
  userToken(): Promise<string>;
  /** Puts a file where a model's own would be, and answers its address. */
  publish(name: string, content: Buffer): Promise<string>;
  stop(): Promise<void>;
}

/** Starts the stand-in services as their own process. Accounts and saved voices last in `folder`; without one they
 *  are gone with the sandbox. */
export async function startSandbox(folder?: string): Promise<TestSandbox> {
  const home = folder ?? fs.mkdtempSync(path.join(os.tmpdir(), "sandbox-"));
  const child = spawn(process.execPath, [path.join(import.meta.dirname, "../sandbox/start.ts"), home], {
    stdio: ["pipe", "pipe", "inherit"],
  });
  const settings = JSON.parse(await firstLine(child)) as SandboxSettings;
  let user: Promise<Session> | undefined;

  async function signInUser(email?: string): Promise<Session> {
    await signUp(settings, email);
    return signIn(settings, email);
  }

  return {
    settings,
    ...controlServices(settings),
    signIn: signInUser,
    async userToken() {
      user ??= signInUser();
      return (await user).access_token;
    },
    async publish(name, content) {
      const address = `${new URL(settings.BACKEND_URL).origin}/files/${name}`;
      await fetch(address, { method: "PUT", body: new Uint8Array(content) });
      return address;
    },
    async stop() {
      const ended = child.exitCode === null ? once(child, "exit") : undefined;
      child.stdin?.end();
      await ended;
      if (!folder) fs.rmSync(home, { recursive: true, force: true });
    },
  };
}

export function controlServices({ SITE_URL }: { SITE_URL: string }): ServiceControls {
  const address = SITE_URL.replace(/\/site$/, "");

  async function requests(about = "") {
    const response = await fetch(`${address}/requests?${new URLSearchParams({ about })}`);
    return response.json() as Promise<RecordedCall[]>;
  }
  async function control(what: string, body: unknown): Promise<void> {
    const response = await fetch(`${address}/${what}`, { method: "POST", body: JSON.stringify(body) });
    if (!response.ok) throw new Error(`The services refused ${what}: ${await response.text()}`);
  }

  return {
    requests,
    async orders(about = "") {
      const queue = "/queue.fal.run/";
      return (await requests(queue))
        .filter(({ method, path }) => method === "POST" && path.slice(queue.length).includes(about))
        .map(({ path, body }) => ({ ...(body as object), model: path.slice(queue.length) }));
    },
    switch: (item) => control("switches", item),
    reply: (endpoint, reply) => control("replies", { endpoint, reply }),
  };
}

function firstLine(child: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    createInterface({ input: child.stdout! }).once("line", resolve);
    child.once("error", reject);
    child.once("exit", (code) =>
      reject(new Error(`The sandbox ended with code ${code} before it was ready.`)),
    );
  });
}
