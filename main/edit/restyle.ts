import fs from "node:fs";
import path from "node:path";
import type { RestyleRequest } from "../../bridge/contracts/edit.ts";
import { fileSize } from "../../common/words.ts";
import { getVideoDuration } from "../media/measure.ts";
import { restyleEndpoint, restyleInput } from "../services/kling/requests.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { orderHostedClip } from "../services/model-host/filmed-clip.ts";
import { uploadFile } from "../services/model-host/upload.ts";
import type { Studio } from "../studio.ts";

/** Films a clip again in another light, weather or style. Answers the path of the restyled clip. */
export async function klingRestyleClip(
  studio: Studio,
  { videoPath, prompt, duration, aspectRatio, outputDir }: RestyleRequest & { outputDir: string },
): Promise<string> {
  const host = connectModelHost(studio);
  await assertRestylable(videoPath);
  console.log("[restyle] Uploading source clip to fal CDN…");
  const source = await uploadFile(host, videoPath, { tag: "restyle", type: "video/mp4", attempts: 1 });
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

/** Kling would refuse another clip only after the upload. */
async function assertRestylable(videoPath: string): Promise<void> {
  const { size } = await fs.promises.stat(videoPath);
  if (size > 200 * 1024 * 1024) {
    throw new Error(`Kling restyles clips of up to 200 MB. This one has ${fileSize(size)}.`);
  }
  const seconds = await getVideoDuration(videoPath);
  // Sound often lasts a little longer than the picture.
  if (seconds === 0 || (seconds > 2.9 && seconds < 10.2)) return;
  throw new Error(`Kling restyles clips of 3 to 10 seconds. This one has ${seconds.toFixed(1)}.`);
}
