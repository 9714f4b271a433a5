import path from "node:path";
import type { FaceSwapRequest } from "../../bridge/contracts/direct.ts";
import { messageOf, type Result } from "../../common/result.ts";
import { broadcastToWindows, noProjectOpen, type PageRequest } from "../handlers.ts";
import {
  checkFaceSwapToken,
  FaceSwapError,
  FailedSwapError,
  faceSwaps,
  orderFaceSwap,
} from "../services/face-swap.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { uploadFile } from "../services/model-host/upload.ts";
import { orderClip } from "../services/order-clip.ts";
import { readSettingsAgain } from "../services/settings-file.ts";
import type { Studio } from "../studio.ts";
import { photoType, takesFolder } from "./face-files.ts";

/** Films nothing anew: the take stays, and the swapped one is laid beside the film's imports. */
export async function handleApplyFaceSwap(
  studio: Studio,
  { videoPath, faceImagePath, projectPath, sceneNumber }: FaceSwapRequest,
  request: PageRequest,
): Promise<Result<{ videoPath: string }>> {
  const tag = "effects:face-swap";
  const tell = (phase: string, message: string) =>
    request.push("effects:face-swap-progress", { phase, message });
  try {
    const takes = takesFolder(studio, projectPath);
    if (!takes) return noProjectOpen;
    return { success: true, videoPath: await swapFace(path.join(takes, "fx-faceswap-")) };
  } catch (error) {
    console.error(`[${tag}]`, error);
    return { success: false, error: swapProblem(error) };
  }

  async function swapFace(name: string): Promise<string> {
    readSettingsAgain(studio);
    const host = connectModelHost(studio);
    checkFaceSwapToken(studio);
    tell("uploading", "Uploading replacement face…");
    const face = await uploadFile(host, faceImagePath, { tag, type: photoType(faceImagePath), attempts: 1 });
    tell("uploading", "Uploading source video…");
    const video = await uploadFile(host, videoPath, { tag, type: "video/mp4", attempts: 1 });
    tell("processing", "Running face swap via Replicate… (this can take 2–4 minutes)");
    const swapped = await orderClip(studio.clock, faceSwaps(studio), {
      name,
      place: () => orderFaceSwap(studio, face, video),
      onFilmed: () => tell("downloading", "Saving result…"),
    });
    if (sceneNumber !== undefined) {
      broadcastToWindows(studio, "render:take-ready", { projectPath, sceneNumber });
    }
    return swapped.videoPath;
  }
}

function swapProblem(error: unknown): string {
  const isKnown = error instanceof FaceSwapError || error instanceof FailedSwapError;
  return (isKnown && error.kind && texts[error.kind]) || messageOf(error) || "Face swap failed";
}

const texts = {
  token: "Face swap failed: REPLICATE_API_TOKEN is invalid or expired.",
  input:
    "Face swap rejected the input. Use a clear front-facing portrait photo and ensure the video contains a visible face.",
};
