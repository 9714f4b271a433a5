import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { TestSandbox } from "./sandbox.ts";

/** Puts a small video with sound where a model's own would be, and answers its address. */
export async function publishSmallClip({ settings }: TestSandbox, seconds = 1): Promise<string> {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "clip-"));
  const file = path.join(folder, "clip.mp4");
  const sources = ["testsrc=s=160x90", "sine"].flatMap((it) => [
    "-f",
    "lavfi",
    "-t",
    String(seconds),
    "-i",
    it,
  ]);
  execFileSync("ffmpeg", ["-v", "error", ...sources, "-pix_fmt", "yuv420p", file]);
  const address = `${new URL(settings.BACKEND_URL).origin}/files/${seconds}-seconds.mp4`;
  await fetch(address, { method: "PUT", body: fs.readFileSync(file) });
  fs.rmSync(folder, { recursive: true });
  return address;
}
