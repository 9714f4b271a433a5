/*
 * Runs the restyle handler against a sandbox that stands in for the model host, with small clips
 * made on the spot. The tests look at both ends: what the handler answers, and which orders and
 * files reached the sandbox. Replies are queued before the calls that use them up.
 */
import fs from "node:fs";
import path from "node:path";
import { afterAll, expect, test } from "vitest";
import type { RestyleRequest } from "../../bridge/contracts/edit.ts";
import type { ClipPart } from "../../common/edit/effect-queue.ts";
import { signedInStudio } from "../../test/film-studio.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { publishSmallClip, smallClip } from "../../test/small-clip.ts";
import { runFfmpeg } from "../media/ffmpeg.ts";
import { getVideoDuration, probeImageSize } from "../media/measure.ts";
import { editHandlers } from "./handlers.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

test("a clip is filmed again in another light", async () => {
  const studio = await signedInStudio(sandbox);
  const ask = editHandlers(studio);
  const restyle = (request: RestyleRequest) => ask["kling:restyle-clip"](request, studio.page());
  const request = {
    videoPath: path.join(studio.folders.home, "clip.mp4"),
    prompt: "Night",
    duration: 20,
    aspectRatio: "16:9",
  } as const;
  expect(await restyle({ ...request, prompt: "" })).toEqual({
    success: false,
    error: "Missing videoPath or prompt",
  });
  // Nothing has been written to this path yet.
  expect(await restyle(request)).toEqual({ success: false, error: "The file of this clip is gone." });

  fs.writeFileSync(request.videoPath, smallClip());
  expect(await restyle(request)).toEqual({
    success: false,
    error: "Kling restyles clips of 3 to 15 seconds. This one has 1.0.",
  });
  // The length is checked before the upload, so a clip that is too short costs no transfer.
  expect(await sandbox.requests("storage/upload")).toEqual([]);

  // Three seconds is the shortest length allowed, and 720 lines need no scaling.
  fs.writeFileSync(request.videoPath, smallClip(3, 440, "1280x720"));
  const filmed = { video: { url: await publishSmallClip(sandbox, 3) } };
  // One reply for the restyle that follows, two for the pair at the end.
  for (let i = 0; i < 3; i++) await sandbox.reply("fal-ai/kling-video", filmed);
  const answer = await restyle(request);
  const folder = path.join(studio.folders.films, "Unsaved Project/Takes/restyle");
  expect(answer).toEqual({ success: true, videoPath: path.join(folder, fs.readdirSync(folder)[0]!) });
  // The 20 seconds asked for arrive as 15 in the order.
  expect((await sandbox.orders())[0]).toEqual({
    model: "fal-ai/kling-video/o3/pro/video-to-video/edit",
    video_url: expect.stringContaining("clip.mp4"),
    prompt: "Night",
    strength: 0.7,
    duration: 15,
    aspect_ratio: "16:9",
  });

  // Slowed down so that the two restyles would overlap if nothing held the second one back.
  await sandbox.switch({ kind: "slow", endpoint: "fal-ai/kling-video", seconds: 1 });
  const [first, second] = [restyle(request), restyle(request)];
  await Promise.race([first, second]);
  // The first order of this test and one of the pair. Had both started together, there would be
  // three by now.
  expect(await sandbox.orders()).toHaveLength(2);
  await second;
  expect(await sandbox.orders()).toHaveLength(3);
});

test("of a long take, only what the cut shows is filmed again", async () => {
  const studio = await signedInStudio(sandbox);
  const videoPath = path.join(studio.folders.home, "take.mp4");
  // One second over the limit of 15, so the take is refused as a whole, while a part of it can
  // pass.
  fs.writeFileSync(videoPath, smallClip(16));
  const restyle = (part?: ClipPart) =>
    editHandlers(studio)["kling:restyle-clip"](
      { videoPath, part, prompt: "Fog", duration: 4, aspectRatio: "16:9" },
      studio.page(),
    );
  expect(await restyle()).toMatchObject({ error: expect.stringContaining("Shorten it on the timeline") });

  await sandbox.reply("fal-ai/kling-video", { video: { url: await publishSmallClip(sandbox, 4) } });
  // From 5 to 9 is 4 seconds of 16, so a piece is cut out and only that is uploaded.
  expect(await restyle({ from: 5, to: 9 })).toMatchObject({ success: true });
  // Fetches what was uploaded, not what came back, and measures it in place of the take.
  const sent = await fetch((await sandbox.orders()).at(-1)!.video_url as string);
  fs.writeFileSync(videoPath, Buffer.from(await sent.arrayBuffer()));
  expect(await getVideoDuration(videoPath)).toBeCloseTo(4, 0);
  expect(await probeImageSize(videoPath)).toEqual({ w: 1280, h: 720 });
  // The restyled clip alone: the cut piece lay in this folder too, and is deleted after the
  // upload.
  expect(fs.readdirSync(path.join(studio.folders.films, "Unsaved Project/Takes/restyle"))).toHaveLength(1);
});

test("a wide take and a slow video from elsewhere are sent as the model wants them", async () => {
  const studio = await signedInStudio(sandbox);
  const videoPath = path.join(studio.folders.home, "take.mp4");
  fs.writeFileSync(videoPath, smallClip(3, 440, "992x432"));
  // Two reasons to encode it anew: 15 pictures a second are below the 24 Kling takes, and the file
  // is neither MP4 nor MOV.
  await runFfmpeg(["-i", videoPath, "-r", "15", "-c:v", "libx264", `${videoPath}.mkv`]);
  const request = { prompt: "Fog", duration: 5, aspectRatio: "16:9" } as const;
  for (const file of [videoPath, `${videoPath}.mkv`]) {
    const restyle = editHandlers(studio)["kling:restyle-clip"];
    const answer = await restyle({ ...request, videoPath: file }, studio.page());
    if (!answer.success) throw new Error(answer.error);
    // The short side sets the scale: 720 / 432 is about 1.667. The width becomes 992 × 1.667 ≈
    // 1653.3, which is halved, rounded to 827 and doubled, as the sides must be even.
    expect(await probeImageSize(answer.videoPath)).toEqual({ w: 1654, h: 720 });
  }
});
