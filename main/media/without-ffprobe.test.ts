import { execFileSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { loadAnew } from "../../test/pretend-system.ts";
import { temporaryFolder } from "../../test/temporary-folder.ts";

const folder = temporaryFolder();

test("without ffprobe files are measured and joined by ffmpeg alone", async () => {
  const ffmpeg = execFileSync("which", ["ffmpeg"], { encoding: "utf8" }).trim();
  const video = path.join(folder, "take.mp4");
  const sources = ["-f", "lavfi", "-i", "testsrc=d=1", "-f", "lavfi", "-i", "sine=d=1"];
  execFileSync(ffmpeg, ["-v", "error", ...sources, video]);
  fs.symlinkSync(ffmpeg, path.join(folder, "ffmpeg"));
  vi.stubEnv("PATH", folder);
  loadAnew();
  // A Mac may have one that needs no search path.
  const { systems } = await import("../../system/programs.mjs");
  for (const system of Object.values(systems)) system.ffprobe.splice(1);

  const { findFfprobe } = await import("./ffmpeg.ts");
  const { getVideoDuration, hasAudioStream, probeVideoFile } = await import("./measure.ts");
  expect(findFfprobe()).toBeNull();
  expect(await getVideoDuration(video)).toBeCloseTo(1, 1);
  expect(await hasAudioStream(video)).toBe(true);
  expect(await probeVideoFile(video)).toMatchObject({ ok: true, width: 0, height: 0, reason: "" });

  const faster = path.join(folder, "faster.mp4");
  execFileSync(ffmpeg, ["-v", "error", "-i", video, "-r", "30", faster]);
  const { joinClips } = await import("./join.ts");
  for (const clips of [
    [video, video],
    [video, faster],
  ]) {
    await joinClips(clips, path.join(folder, "joined.mp4"));
    expect(await getVideoDuration(path.join(folder, "joined.mp4"))).toBeCloseTo(2, 1);
  }

  const { mediaFacts } = await import("../edit/export/media-facts.ts");
  const size = { width: 320, height: 240 };
  expect(await mediaFacts(video)).toEqual({
    clockAtStart: 0,
    channels: 2,
    video: { ...size, rate: "25/1", isEven: true, firstAt: 0, lastAt: 0.96, pixelAspect: 1 },
  });
  // A page that is left after a second and a half, as a browser records it.
  const recording = path.join(folder, "recording.webm");
  const page = "testsrc=d=3,select='eq(n,0)+eq(n,38)'";
  execFileSync(ffmpeg, ["-v", "error", "-f", "lavfi", "-i", page, "-live", "1", recording]);
  expect((await mediaFacts(recording)).video).toMatchObject({ ...size, lastAt: 1.52 });
});
