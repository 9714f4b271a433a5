import fs from "node:fs";
import path from "node:path";
import { onTestFinished, vi } from "vitest";
import { temporaryFolder } from "./temporary-folder.ts";

export interface PretendedSystem {
  /** Where the scripts lie, first on the search path. */
  folder: string;
  /** What they were asked so far, call by call: `open -R film.mp4`. */
  asked(): string[];
}

/** For one test the machine is a Mac, or none, with small scripts in place of its programs. */
export function pretendSystem(
  platform: "darwin" | "linux",
  programs: Record<string, string> = {},
): PretendedSystem {
  const folder = temporaryFolder(onTestFinished);
  const log = path.join(folder, "asked.log");
  for (const [name, script] of Object.entries(programs)) {
    const lines = ["#!/bin/sh", `printf '%s\\0' "${name} $*" >> "${log}"`, script, ""];
    fs.writeFileSync(path.join(folder, name), lines.join("\n"), { mode: 0o755 });
  }
  vi.stubEnv("PATH", `${folder}${path.delimiter}${process.env.PATH}`);
  const own = process.platform;
  Object.defineProperty(process, "platform", { value: platform });
  onTestFinished(() => {
    vi.unstubAllEnvs();
    Object.defineProperty(process, "platform", { value: own });
  });
  return {
    folder,
    asked: () => (fs.existsSync(log) ? fs.readFileSync(log, "utf8").split("\0").filter(Boolean) : []),
  };
}

/** For one test the code is loaded anew: what the machine has it looks for only once. */
export function loadAnew(): void {
  vi.resetModules();
  onTestFinished(() => void vi.resetModules());
}
