import { spawn, spawnSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { requestSingleInstanceLock } from "../../desktop/single-instance.ts";
import { temporaryFolder } from "../../test/temporary-folder.ts";
import { clearStaleSingletonLock } from "./stale-lock.ts";

const files = ["SingletonCookie", "SingletonLock", "SingletonSocket"];

/** An application-data folder whose lock names this holder. */
function lockedBy(holder: string | number): string {
  const folder = temporaryFolder(onTestFinished);
  for (const name of files) fs.symlinkSync(`my-desk-${holder}`, path.join(folder, name));
  return folder;
}

test("a lock left by a crash is cleared, one of a running studio is not", async () => {
  const studio = spawn(process.execPath, ["-e", "setInterval(() => {}, 1000)"]);
  onTestFinished(() => void studio.kill());
  const ended = spawnSync("true").pid;
  const locks: [holder: string | number, left: string[]][] = [
    [ended, []],
    // The number went to another program meanwhile.
    [1, []],
    [studio.pid!, files],
    ["nobody", files],
  ];
  for (const [holder, left] of locks) {
    const folder = lockedBy(holder);
    await clearStaleSingletonLock(folder);
    expect(fs.readdirSync(folder).sort(), `held by ${holder}`).toEqual(left);
  }
});

test("who answers on the lock's socket is alive, whatever its number says; later starts hand over their link", async () => {
  const folder = lockedBy(spawnSync("true").pid);
  await clearStaleSingletonLock(folder);
  const heard: string[][] = [];
  const first = { secondInstance: (args: string[]) => void heard.push(args), isLeaving: () => false };
  expect(await requestSingleInstanceLock(folder, [], first)).toBe(true);

  fs.rmSync(path.join(folder, "SingletonLock"));
  fs.symlinkSync("my-desk-1", path.join(folder, "SingletonLock"));
  await clearStaleSingletonLock(folder);
  expect(fs.readdirSync(folder)).toContain("SingletonLock");
  expect(await requestSingleInstanceLock(folder, ["quillokestrane://auth"], first)).toBe(false);
  expect(heard).toEqual([["quillokestrane://auth"]]);
});
