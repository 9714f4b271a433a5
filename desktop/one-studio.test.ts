import { spawn } from "node:child_process";
import { once } from "node:events";
import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { temporaryFolder } from "../test/temporary-folder.ts";
import { startChromium } from "./chromium.ts";
import { pageHost, pageOrigin, startPageServer } from "./page-server.ts";
import { commandOf, removeLock } from "./single-instance.ts";

/** Two studios, or two pages of one, would save a film in turns, each without the other's words. */

let folder: string;
beforeEach(() => {
  folder = temporaryFolder(onTestFinished);
});

/** A program that asks for the lock, and leaves slowly when it is told to. */
const program = `
  import { requestSingleInstanceLock } from ${JSON.stringify(path.join(import.meta.dirname, "single-instance.ts"))};
  let isLeaving = false;
  process.on("SIGTERM", () => { isLeaving = true; setTimeout(() => process.exit(0), 2500); });
  const secondInstance = () => {};
  console.log(await requestSingleInstanceLock(process.argv[1], [], { secondInstance, isLeaving: () => isLeaving }));
  setInterval(() => {}, 1000);
`;
function start() {
  const child = spawn(process.execPath, ["--input-type=module", "-e", program, folder]);
  onTestFinished(() => void child.kill("SIGKILL"));
  return { child, gotLock: once(child.stdout, "data").then(([answer]) => String(answer).trim() === "true") };
}

test("of many starts while the last studio takes its time to leave, one opens", async () => {
  const last = start();
  expect(await last.gotLock).toBe(true);
  last.child.kill("SIGTERM");
  const impatient = Array.from({ length: 6 }, start);
  const granted = await Promise.all(impatient.map(({ gotLock }) => gotLock));
  expect(granted.filter(Boolean)).toHaveLength(1);

  // One that was killed leaves its lock behind.
  impatient[granted.indexOf(true)]!.child.kill("SIGKILL");
  const next = await Promise.all(Array.from({ length: 4 }, () => start().gotLock));
  expect(next.filter(Boolean)).toHaveLength(1);
});

test("where no lock is none is removed: another start may take it in this moment", () => {
  const lock = path.join(folder, "SingletonLock");
  const isLeft = () => {
    fs.symlinkSync("my-desk-1", lock);
    return true;
  };
  fs.symlinkSync("my-desk-2", path.join(folder, "SingletonSocket"));
  removeLock(folder, isLeft);
  expect(fs.readdirSync(folder)).toEqual(["SingletonSocket"]);
});

test("a studio that has the lock keeps it as long as it runs, also before anybody can call it", async () => {
  const holder = spawn("sleep", ["3"]);
  fs.symlinkSync(`my-desk-${holder.pid}`, path.join(folder, "SingletonLock"));
  expect(await start().gotLock).toBe(true);
  expect(holder.exitCode).toBe(0);
});

test("no browser is started while the last one still has the window's folder", async () => {
  const browser = path.join(folder, "browser");
  fs.writeFileSync(browser, `#!/bin/sh\ndate +%s%N >> "${folder}/started"\nexit 1\n`, { mode: 0o755 });
  vi.stubEnv("CHROMIUM_PATH", browser);
  onTestFinished(() => void vi.unstubAllEnvs());
  const lock = path.join(folder, "SingletonLock");
  const last = spawn("sh", ["-c", "sleep 1; exit 0", `--user-data-dir=${folder}`]);
  // For a moment a new process is there without its arguments.
  await vi.waitFor(() => expect(commandOf(last.pid!)).toContain(folder));
  fs.symlinkSync(`my-desk-${last.pid}`, lock);
  const page = { port: 1, cookie: { name: "", value: "" }, cookieIsSet() {} };
  const options = { width: 1, height: 1, headless: true, profileFolder: folder, ...page };
  await expect(startChromium(options)).rejects.toThrow("Chromium could not open");
  expect(last.exitCode).toBe(0);
  const started = () => fs.readFileSync(path.join(folder, "started"), "utf8").trim().split("\n");
  expect(started()).toHaveLength(1);

  // A power cut leaves the lock there, and after it another program has the browser's number.
  const other = spawn("sleep", ["60"]);
  onTestFinished(() => void other.kill());
  fs.symlinkSync(`my-desk-${other.pid}`, lock);
  await expect(startChromium(options)).rejects.toThrow("Chromium could not open");
  expect(started()).toHaveLength(2);
  // Chromium believes a lock with another name of this computer, and would not open.
  expect(fs.lstatSync(lock, { throwIfNoEntry: false })).toBeUndefined();
});

test("a second page gets no way to the disk while the first is there", async () => {
  const server = await startPageServer({
    folder,
    title: () => "",
    hasCookie: Promise.resolve(),
    settings: async () => ({}),
    file: async () => ({ status: 404, body: "" }),
    connected: () => {},
  });
  onTestFinished(server.close);
  const connect = async () => {
    const page = new WebSocket(`ws://127.0.0.1:${server.port}/bridge`, {
      headers: { host: pageHost, origin: pageOrigin, cookie: `${server.cookie.name}=${server.cookie.value}` },
    });
    await once(page, "open");
    return page;
  };
  const first = await connect();
  await expect(connect()).rejects.toThrow("409");
  first.close();
  await once(first, "close");
  await expect(connect()).resolves.toBeDefined();
});
