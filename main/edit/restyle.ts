import fs from "node:fs";
import path from "node:path";
import type { RestyleRequest } from "../../bridge/contracts/edit.ts";
import type { ClipPart } from "../../common/edit/effect-queue.ts";
import { restyleLengthTrouble } from "../../common/edit/restyle-length.ts";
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
import { mediaFacts, ratio, type VideoFacts } from "./export/media-facts.ts";

/** Films a clip again in another light, weather or style. Answers the path of the restyled clip. */
export async function klingRestyleClip(
  studio: Studio,
  { videoPath, part, prompt, duration, aspectRatio, outputDir }: RestyleRequest & { outputDir: string },
): Promise<string> {
  const host = connectModelHost(studio);
  if (!fs.existsSync(videoPath)) throw new Error("The file of this clip is gone.");
  const length = await getVideoDuration(videoPath);
  const isWhole = !part || (part.from < 0.1 && part.to > length - 0.1);
  assertLength(isWhole ? length : part.to - part.from);
  const clip = await fitForKling(videoPath, isWhole ? undefined : part, outputDir);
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
  });
  console.log("[restyle] ✓ Done →", restyled);
  return restyled;
}

/** What the cut shows of a take is often shorter than Kling's longest clip, while the take itself is not. Takes in 480p and
 *  wide ones have fewer lines than Kling wants, and videos from elsewhere come in every form. Answers the take itself where
 *  it will do. */
async function fitForKling(videoPath: string, part: ClipPart | undefined, folder: string): Promise<string> {
  const { video } = await mediaFacts(videoPath).catch(() => ({ video: undefined }));
  const filters = video ? filtersForKling(video) : [];
  if (!part && filters.length === 0 && /\.(mp4|mov)$/i.test(videoPath)) return videoPath;
  const piece = path.join(folder, `.part-${randomTail()}.mp4`);
  const cut = part ? ["-ss", `${part.from}`, "-t", `${part.to - part.from}`] : [];
  const changes = filters.length > 0 ? ["-vf", filters.join(",")] : [];
  const encoding = ["-c:v", "libx264", "-crf", "16", "-preset", "fast", "-pix_fmt", "yuv420p", "-c:a", "aac"];
  await runFfmpeg(["-y", ...cut, "-i", videoPath, ...changes, ...encoding, piece]);
  return piece;
}

/** Kling takes sides of 720 to 3,840 pixels, and 24 to 60 pictures a second. */
function filtersForKling({ width, height, rate }: VideoFacts): string[] {
  const scale = Math.max(720 / Math.min(width, height), Math.min(1, 3840 / Math.max(width, height)));
  const even = (side: string) => `round(${side}*${scale}/2)*2`;
  const pictures = Math.min(60, Math.max(24, ratio(rate)));
  return [
    ...(scale === 1 ? [] : [`scale=${even("iw")}:${even("ih")}`]),
    ...(pictures === ratio(rate) ? [] : [`fps=${pictures}`]),
  ];
}

async function upload(host: ModelHost, clip: string): Promise<string> {
  const { size } = await fs.promises.stat(clip);
  if (size > 200 * 1024 * 1024) {
    throw new Error(`Kling restyles clips of up to 200 MB. This one has ${fileSize(size)}.`);
  }
  console.log("[restyle] Uploading source clip to fal CDN…");
  return uploadFile(host, clip, { tag: "restyle", type: "video/mp4", attempts: 1 });
}

/** Kling would refuse another clip only after the upload. */
function assertLength(seconds: number): void {
  const trouble = restyleLengthTrouble(seconds);
  if (trouble) throw new Error(trouble);
}
