import { isComposedFrame, pinnedOpeningFrame, sceneKey } from "../../common/continuity.ts";
import { storyboardToFilm } from "../../common/direct/first-picture.ts";
import { appBridge } from "../stores/app-bridge.ts";
import { type CastStore, useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";

type Cast = Pick<CastStore, "castAssignments" | "actors">;

/** An opening frame or a storyboard in which a role's former actor was painted, or their former face, would bring them
 *  into the next take. The frame stays among the scene's earlier ones. Goes on until the answer is called. */
export function keepFramesOfCast(): () => void {
  return useCastStore.subscribe((cast, before) => {
    const isSame = cast.actors === before.actors && cast.castAssignments === before.castAssignments;
    if (isSame || appBridge.isLoadingProject) return;
    for (const { characterName, actorId } of before.castAssignments) {
      const present = cast.castAssignments.find((role) => role.characterName === characterName);
      const face = faceOf(before, actorId);
      // A role that is missing got another name.
      if (present && face && face !== faceOf(cast, present.actorId)) dropFramesWith(characterName);
    }
  });
}

function faceOf({ actors }: Cast, actorId: string | null): string | null | undefined {
  return actorId && actors.find(({ id }) => id === actorId)?.headshotPath;
}

function dropFramesWith(characterName: string): void {
  const { characters } = useProductionStore.getState();
  const { sceneContinuity, setOpeningFramePinnedId, setActiveStoryboardSkip } = useProjectStore.getState();
  for (const scene of characters.find(({ name }) => name === characterName)?.scenes ?? []) {
    const key = sceneKey(scene);
    const frame = pinnedOpeningFrame(sceneContinuity[key]);
    if (frame && isComposedFrame(frame.imagePath)) setOpeningFramePinnedId(key, null);
    // One that holds a still of a take was chosen.
    if (storyboardToFilm(sceneContinuity[key])?.planCached) setActiveStoryboardSkip(key, true);
  }
}
