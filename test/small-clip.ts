import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { TestSandbox } from "./sandbox.ts";

/** A small video that hums at so many hertz; without any it is mute. Its picture stands still: whoever joins clips
 *  encodes them in full size. */
export function smallClip(seconds = 1, hertz = 440, size = "160x90"): Buffer {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "clip-"));
  const file = path.join(folder, "clip.mp4");
  const picture = ["-f", "lavfi", "-i", `smptebars=s=${size}:d=${seconds}`];
  const sound = hertz > 0 ? ["-f", "lavfi", "-i", `sine=f=${hertz}:d=${seconds}`] : [];
  execFileSync("ffmpeg", ["-v", "error", ...picture, ...sound, "-pix_fmt", "yuv420p", file]);
  const clip = fs.readFileSync(file);
  fs.rmSync(folder, { recursive: true });
  return clip;
}

/** Puts it where a model's own would be, and answers its address. */
export function publishSmallClip(
  sandbox: TestSandbox,
  seconds = 1,
  hertz?: number,
  size?: string,
): Promise<string> {
  return sandbox.publish(`${seconds}-${hertz}-${size}.mp4`, smallClip(seconds, hertz, size));
}
