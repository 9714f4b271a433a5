import { sceneKey } from "../../../common/continuity.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { bridge } from "../../bridge.ts";
import { captureFrame } from "../../media/capture-frame.ts";
import { frameOf } from "../../media/frame-of.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";

/** Both fail with words for the film-maker. */

/** The scene's next take is to look like this one. */
export async function baseNextTakeOnSource(take: TakeRecord): Promise<void> {
  const { id: takeId, takeNumber, sceneNumber, metadata } = take;
  const film = projectToken();
  const takePath = metadata.filePath;
  const answer = await bridge()!.extractTakeReferenceFrames({ takePath, takeId, sceneNumber });
  if (!answer.success) throw new Error(answer.error);
  const { framePaths } = answer;
  if (framePaths.length === 0) throw new Error("No frame of this take could be read.");
  ifSameProject(film, () => {
    const setAt = new Date().toISOString();
    const reference = { takeId, takeNumber, takePath, framePaths, setAt };
    useProjectStore.getState().setReferenceTake(sceneKey(sceneNumber), reference);
  });
}

/** Puts the frame that the viewer shows among the captures. */
export async function saveSourceFrame(take: TakeRecord, video: HTMLVideoElement): Promise<void> {
  await captureFrame(frameOf(video).imageData, take.sceneNumber, "edit_tab");
}
