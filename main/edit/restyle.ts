import fs from "node:fs";
import path from "node:path";
import type { RestyleRequest } from "../../bridge/contracts/edit.ts";
import type { ClipPart } from "../../common/edit/effect-queue.ts";
import { randomTail } from "../../common/identifiers.ts";
import { fileSize } from "../../common/words.ts";
import { runFfmpeg } from "../media/ffmpeg.ts";
import { getVideoDuration } from "../media/measure.ts";
import { deleteTempFiles } from "../media/media-files.ts";
import { restyleEndpoint, restyleInput } from "../services/kling/requests.ts";
import { connectModelHost, type ModelHost } from "../services/model-host/connect.ts";
import { orderHostedClip } from "../services/model-host/filmed-clip.ts";
import { uploadFile } from "../services/model-host/upload.ts";
import type { Studio } from "../studio.ts";

/** Films a clip again in another light, weather or style. Answers the path of the restyled clip. */
export async function klingRestyleClip(
  studio: Studio,
  { videoPath, part, prompt, duration, aspectRatio, outputDir }: RestyleRequest & { outputDir: string },
): Promise<string> {
  const host = connectModelHost(studio);
  const clip = part ? await cutOut(videoPath, part, outputDir) : videoPath;
  const source = await upload(host, clip).finally(() => {
    if (clip !== videoPath) deleteTempFiles([clip]);
  });
  console.log("[restyle] Uploaded:", source);
  console.log("[restyle] Calling Kling O3 video-to-video…");
  const input = restyleInput(source, prompt, duration, aspectRatio);
  const { videoPath: restyled } = await orderHostedClip(host, {
    endpoint: restyleEndpoint,
    input,
    name: path.join(outputDir, "restyle_"),
    tag: "restyle",
    problem: "No video URL returned from Kling restyle",
  });
  console.log("[restyle] ✓ Done →", restyled);
  return restyled;
}

/** What the cut shows of a take is often shorter than Kling's longest clip, while the take itself is not. */
async function cutOut(videoPath: string, { from, to }: ClipPart, folder: string): Promise<string> {
  const isWhole = from < 0.1 && to > (await getVideoDuration(videoPath)) - 0.1;
  if (isWhole) return videoPath;
  const piece = path.join(folder, `.part-${randomTail()}.mp4`);
  const encoding = ["-c:v", "libx264", "-crf", "16", "-preset", "fast", "-pix_fmt", "yuv420p", "-c:a", "aac"];
  await runFfmpeg(["-y", "-ss", `${from}`, "-i", videoPath, "-t", `${to - from}`, ...encoding, piece]);
  return piece;
}

async function upload(host: ModelHost, clip: string): Promise<string> {
  await assertRestylable(clip);
  console.log("[restyle] Uploading source clip to fal CDN…");
  return uploadFile(host, clip, { tag: "restyle", type: "video/mp4", attempts: 1 });
}

/** Kling would refuse another clip only after the upload. */
async function assertRestylable(videoPath: string): Promise<void> {
  const { size } = await fs.promises.stat(videoPath);
  if (size > 200 * 1024 * 1024) {
    throw new Error(`Kling restyles clips of up to 200 MB. This one has ${fileSize(size)}.`);
  }
  const seconds = await getVideoDuration(videoPath);
  // Sound often lasts a little longer than the picture.
  if (seconds === 0 || (seconds > 2.9 && seconds < 10.2)) return;
  const way = seconds > 10 ? " Shorten it on the timeline, and choose Apply Effect there." : "";
  throw new Error(`Kling restyles clips of 3 to 10 seconds. This one has ${seconds.toFixed(1)}.${way}`);
}
