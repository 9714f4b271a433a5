import { bridge } from "../bridge.ts";
import { whyNotKept } from "../film/why-not-kept.ts";
import { fireWindowEvent, type WindowEvents } from "../window-events.ts";
import { markExtractedStill } from "./extracted-stills.ts";

/** Keeps a frame of a video among the film's captures, and answers its file. It fails with words for the film-maker. */
export async function captureFrame(
  imageData: string,
  sceneNumber: number,
  source: WindowEvents["still_frame_extracted"]["source"],
): Promise<string> {
  const answer = await bridge()!.captureVideoFrame({ sceneNumber, imageData });
  if (!answer.success)
    throw new Error(whyNotKept(answer, "captured frames") || "The frame could not be saved.");
  markExtractedStill(answer.path);
  fireWindowEvent("still_frame_extracted", { source, path: answer.path });
  fireWindowEvent("capture-saved");
  return answer.path;
}
