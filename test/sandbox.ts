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

export interface TestSandbox {
  /** Everything that leads a client to the services: spread it into the environment of what you test. */
  settings: SandboxSettings;
  /** What was sent, oldest first; with `about`, only the calls whose service and path contain it. */
  requests(about?: string): Promise<RecordedCall[]>;
  /** Makes the next call, or the next `times` calls, of an endpoint go wrong. */
  switch(item: Switch): Promise<void>;
  /** Queues what the next call of an endpoint answers. */
  reply(endpoint: string, reply: unknown): Promise<void>;
  /** Signs a user in, with an account made for it where there is none. The model host's proxy wants the
   *  `access_token`. */
  signIn(email?: string): Promise<Session>;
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
  const address = controlAddress(settings);

  async function control(what: string, body: unknown): Promise<void> {
    const response = await fetch(`${address}/${what}`, { method: "POST", body: JSON.stringify(body) });
    if (!response.ok) throw new Error(`The sandbox refused ${what}: ${await response.text()}`);
  }

  return {
    settings,
    async requests(about = "") {
      const calls = (await (await fetch(`${address}/requests`)).json()) as RecordedCall[];
      return calls.filter((call) => `${call.service}${call.path}`.includes(about));
    },
    switch: (item) => control("switches", item),
    reply: (endpoint, reply) => control("replies", { endpoint, reply }),
    async signIn(email) {
      await signUp(settings, email);
      return signIn(settings, email);
    },
    async stop() {
      const ended = child.exitCode === null ? once(child, "exit") : undefined;
      child.stdin?.end();
      await ended;
      if (!folder) fs.rmSync(home, { recursive: true, force: true });
    },
  };
}

/** Where a test asks what was sent, and says what is to go wrong. */
export function controlAddress({ SITE_URL }: { SITE_URL: string }): string {
  return SITE_URL.replace(/\/site$/, "");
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
