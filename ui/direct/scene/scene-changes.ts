import {
  blankScene,
  type RenderEngine,
  type SceneCharacterLook,
  type SceneContinuityRecord,
  type Storyboard,
  sceneKey,
} from "../../../common/continuity.ts";
import { firstPicture, frameToFilm, storyboardToFilm } from "../../../common/direct/first-picture.ts";
import { locationOfScene } from "../../../common/direct/scene-place.ts";
import { plainPath } from "../../../common/local-path.ts";
import type { LocationRecord, SceneRecord } from "../../../common/production.ts";
import { settingIn } from "../../../common/screenplay/settings.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";

/** What is changed on a scene from its card. Each change is made to the scene as it stands at that moment: pictures arrive
 *  minutes after they were ordered. */

export function sceneRecord(sceneNumber: number): SceneContinuityRecord | undefined {
  return useProjectStore.getState().sceneContinuity[sceneKey(sceneNumber)];
}

export function changeScene(sceneNumber: number, fields: SceneContinuityRecord): void {
  const begin = sceneRecord(sceneNumber) ? {} : blankScene;
  useProjectStore.getState().setSceneContinuity(sceneKey(sceneNumber), { ...begin, ...fields });
}

export function sceneInFilm(sceneNumber: number): SceneRecord | undefined {
  return useProductionStore.getState().scenes.find(({ number }) => number === sceneNumber);
}

export function locationOf(sceneNumber: number): LocationRecord | undefined {
  return locationOfScene(useProductionStore.getState().locations, sceneInFilm(sceneNumber));
}

/** Goes for the location as well, and with it for the other scenes that play there. Of "HOUSE - KITCHEN - DAY" it tells the
 *  kitchen, and not the other rooms. */
export function describePlace(sceneNumber: number, text: string): void {
  changeScene(sceneNumber, { locationDescription: text });
  const location = locationOf(sceneNumber);
  const { rooms, time } = settingIn([sceneInFilm(sceneNumber)?.heading ?? ""]);
  // Where no time is told, the first may be no room: "CAR - MOVING".
  const isOneRoom = rooms.length > (time ? 0 : 1);
  if (location && !isOneRoom)
    useProductionStore.getState().updateLocation(location.id, { description: text });
}

/** Somebody wants this picture. Words about another one no longer fit; `shown` is the one that the scene has now. */
export function setLocationImage(
  sceneNumber: number,
  path: string,
  shown = sceneRecord(sceneNumber)?.locationImagePath,
): void {
  const words = shown === path ? {} : { locationDescription: "" };
  changeScene(sceneNumber, {
    ...{ locationImagePath: path, isLocationImageChosen: true, skipLocationImage: false },
    ...words,
  });
}

/** The location keeps its own words and picture for its other scenes. */
export function clearLocationImage(sceneNumber: number, shown?: string | null): void {
  changeScene(sceneNumber, {
    ...{ locationDescription: "", locationImagePath: null, isLocationImageChosen: false },
    skipLocationImage: true,
    ...(shown && { clearedLocationImagePath: shown }),
  });
}

/** A picture that is switched off is remembered, also one that only the studio had found. */
export function switchLocationImage(sceneNumber: number, isUsed: boolean, shown?: string | null): void {
  const locationImagePath = shown || sceneRecord(sceneNumber)?.locationImagePath;
  changeScene(sceneNumber, {
    skipLocationImage: !isUsed,
    ...(!isUsed && locationImagePath && { locationImagePath }),
  });
}

/** A role in a scene, and who plays it; null while nobody does. */
export interface Role {
  characterId: string;
  actorId: string | null;
}

export function applyCastLook(sceneNumber: number, { characterId, actorId }: Role, path: string): void {
  changeLooks(sceneNumber, {
    [characterId]: { bodyShot: path, approved: true, seedanceRef: "on", actorId },
  });
}

/** Whether a role is filmed in this look. Only Seedance 2.5 goes by one that nobody has accepted yet. */
export function isFilmed({ bodyShot, approved }: SceneCharacterLook, engine: RenderEngine): boolean {
  return Boolean(bodyShot) && (approved === true || engine === "seedance25");
}

/** One that waits to be accepted goes on waiting. */
export function clearCastLook(
  sceneNumber: number,
  { characterId, actorId }: Role,
  engine: RenderEngine,
): void {
  const known = sceneRecord(sceneNumber)?.characters ?? {};
  const ids = [characterId, actorId ?? characterId].filter((id) => known[id] && isFilmed(known[id], engine));
  if (ids.length === 0) return;
  changeLooks(sceneNumber, Object.fromEntries(ids.map((id) => [id, { bodyShot: null, approved: false }])));
}

/** For Seedance 2.5, which can also go by the role's words alone. */
export function setCastReferenceUse(sceneNumber: number, role: Role, seedanceRef: "on" | "off"): void {
  changeRole(sceneNumber, role, { seedanceRef });
}

/** What a role wears in the scene. */
export function dressRole(sceneNumber: number, role: Role, wardrobeDescription: string): void {
  changeRole(sceneNumber, role, { wardrobeDescription });
  // Older words stand with the actor. They would count again as soon as the role's own are emptied.
  const { actorId } = role;
  const isWritten = actorId && sceneRecord(sceneNumber)?.characters?.[actorId]?.wardrobeDescription;
  if (isWritten) changeLooks(sceneNumber, { [actorId]: { wardrobeDescription } });
}

/** For what is chosen for the role. The face of who played it before must not come back with it. */
function changeRole(sceneNumber: number, { characterId, actorId }: Role, fields: SceneCharacterLook): void {
  const look = sceneRecord(sceneNumber)?.characters?.[characterId];
  const isOfOther = look?.actorId !== undefined && look.actorId !== actorId;
  const anew = isOfOther ? { bodyShot: null, approved: false, actorId } : {};
  changeLooks(sceneNumber, { [characterId]: { ...anew, ...fields } });
}

export function changeLooks(sceneNumber: number, characters: Record<string, SceneCharacterLook>): void {
  changeScene(sceneNumber, { characters });
}

/** Puts somebody into the scene whom its text doesn't name, or who was taken out of it. */
export function addCastMember(sceneNumber: number, characterId: string): void {
  const { characterIds = [] } = sceneInFilm(sceneNumber) ?? {};
  useProductionStore
    .getState()
    .updateScene(sceneNumber, { characterIds: [...new Set([...characterIds, characterId])] });
  const { added = [], removed = [] } = sceneRecord(sceneNumber)?.castRoster ?? {};
  changeScene(sceneNumber, {
    castRoster: {
      added: [...new Set([...added, characterId])],
      removed: removed.filter((id) => id !== characterId),
    },
  });
}

export function removeCastMember(sceneNumber: number, characterId: string): void {
  const { added = [], removed = [] } = sceneRecord(sceneNumber)?.castRoster ?? {};
  changeScene(sceneNumber, {
    castRoster: {
      added: added.filter((id) => id !== characterId),
      removed: [...new Set([...removed, characterId])],
    },
  });
}

/** The scene begins with this picture from now on, whatever was chosen for that before. One that is an opening frame
 *  already keeps its storyboard. */
export function pinOpeningFrame(sceneNumber: number, path: string): void {
  const key = sceneKey(sceneNumber);
  const { addAnchorFrame, setActiveAnchorFrameId, setOpeningFramePinnedId, clearReferenceTake } =
    useProjectStore.getState();
  clearReferenceTake(key);
  const known = sceneRecord(sceneNumber)?.anchorFrames?.findLast(
    ({ imagePath }) => plainPath(imagePath) === plainPath(path),
  );
  if (known) setActiveAnchorFrameId(key, known.id);
  setOpeningFramePinnedId(key, known?.id ?? addAnchorFrame(key, path));
}

/** The scene begins with a frame of one of its takes from now on, which stands before it as a storyboard. */
export function beginWithStill(sceneNumber: number, still: Storyboard): void {
  const key = sceneKey(sceneNumber);
  const film = useProjectStore.getState();
  film.addStoryboardToActiveAnchor(key, still);
  film.setOpeningFramePinnedId(key, null);
  film.clearReferenceTake(key);
}

/** Whatever the next take would have begun with, it does no longer. All else that was chosen stays. */
export function clearFirstPicture(sceneNumber: number): void {
  const key = sceneKey(sceneNumber);
  const scene = sceneRecord(sceneNumber);
  const film = useProjectStore.getState();
  const from = firstPicture(scene)?.from;
  if (from === "earlier take") film.clearReferenceTake(key);
  else if (from === "opening frame") film.setOpeningFramePinnedId(key, null);
  else if (from === "older film") changeScene(sceneNumber, { keyFrame: {} });
  else if (from === "storyboard") {
    const index = storyboardToFilm(scene)?.frames[0]?.index ?? 0;
    film.updateActiveStoryboardFrame(key, index, "", frameToFilm(scene)?.id);
  }
}
