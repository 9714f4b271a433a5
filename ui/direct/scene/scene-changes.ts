import {
  blankScene,
  type SceneCharacterLook,
  type SceneContinuityRecord,
  sceneKey,
} from "../../../common/continuity.ts";
import { plainPath } from "../../../common/local-path.ts";
import type { LocationRecord, SceneRecord } from "../../../common/production.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";

/** What is changed on a scene from its card. Each change is made to the scene as it stands at that moment: pictures arrive
 *  minutes after they were ordered. */

export function sceneRecord(sceneNumber: number): SceneContinuityRecord | undefined {
  return useProjectStore.getState().sceneContinuity[sceneKey(sceneNumber)];
}

/** `place` describes the location of a scene that has no record yet. */
export function changeScene(sceneNumber: number, fields: SceneContinuityRecord, place = ""): void {
  const begin = sceneRecord(sceneNumber) ? {} : { ...blankScene, locationDescription: place };
  useProjectStore.getState().setSceneContinuity(sceneKey(sceneNumber), { ...begin, ...fields });
}

/** For what concerns the scene as a whole: its record begins with the location of its heading. */
export function changeWholeScene(sceneNumber: number, fields: SceneContinuityRecord): void {
  changeScene(sceneNumber, fields, sceneInFilm(sceneNumber)?.location);
}

export function sceneInFilm(sceneNumber: number): SceneRecord | undefined {
  return useProductionStore.getState().scenes.find(({ number }) => number === sceneNumber);
}

export function locationOf(sceneNumber: number): LocationRecord | undefined {
  const name = sceneInFilm(sceneNumber)?.location?.toUpperCase();
  return useProductionStore.getState().locations.find((location) => location.name.toUpperCase() === name);
}

/** The place in words. A scene that has nothing of its own shows those of its location, as it does with the picture. */
export function placeInWords(scene?: SceneContinuityRecord | null, location?: LocationRecord): string {
  const hasOwn = scene?.locationDescription || scene?.locationImagePath || scene?.clearedLocationImagePath;
  return (hasOwn ? scene.locationDescription : location?.description) ?? "";
}

/** Goes for the location as well, and with it for the other scenes that play there. */
export function describePlace(sceneNumber: number, text: string): void {
  changeScene(sceneNumber, { locationDescription: text });
  const location = locationOf(sceneNumber);
  if (location) useProductionStore.getState().updateLocation(location.id, { description: text });
}

export function placePicture(scene?: SceneContinuityRecord | null, location?: LocationRecord): string | null {
  if (scene?.skipLocationImage) return null;
  return scene?.locationImagePath || location?.canonicalRenderPath || null;
}

/** Words about another picture no longer fit. */
export function setLocationImage(sceneNumber: number, path: string): void {
  const isSame = sceneRecord(sceneNumber)?.locationImagePath === path;
  const words = isSame ? {} : { locationDescription: "" };
  changeScene(sceneNumber, { locationImagePath: path, skipLocationImage: false, ...words });
}

/** The location keeps its own words and picture for its other scenes. */
export function clearLocationImage(sceneNumber: number): void {
  const shown = placePicture(sceneRecord(sceneNumber), locationOf(sceneNumber));
  changeScene(sceneNumber, {
    ...{ locationDescription: "", locationImagePath: null, skipLocationImage: true },
    ...(shown && { clearedLocationImagePath: shown }),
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

export function clearCastLook(sceneNumber: number, { characterId, actorId }: Role): void {
  const known = sceneRecord(sceneNumber)?.characters ?? {};
  const ids = [characterId, actorId ?? characterId].filter((id) => id in known);
  if (ids.length === 0) return;
  changeLooks(sceneNumber, Object.fromEntries(ids.map((id) => [id, { bodyShot: null, approved: false }])));
}

/** For Seedance 2.5, which can also go by the role's words alone. */
export function setCastReferenceUse(
  sceneNumber: number,
  { characterId, actorId }: Role,
  seedanceRef: "on" | "off",
): void {
  const look = sceneRecord(sceneNumber)?.characters?.[characterId];
  const isOfOther = look?.actorId !== undefined && look.actorId !== actorId;
  // The choice is the role's. The face of who played it before must not come back with it.
  const anew = isOfOther ? { bodyShot: null, approved: false, actorId } : {};
  changeWholeScene(sceneNumber, { characters: { [characterId]: { ...anew, seedanceRef } } });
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

/** The scene begins with this picture from now on. One that is an opening frame already keeps its storyboard. */
export function pinOpeningFrame(sceneNumber: number, path: string): void {
  const key = sceneKey(sceneNumber);
  const { addAnchorFrame, setActiveAnchorFrameId, setOpeningFramePinnedId } = useProjectStore.getState();
  const known = sceneRecord(sceneNumber)?.anchorFrames?.findLast(
    ({ imagePath }) => plainPath(imagePath) === plainPath(path),
  );
  if (known) setActiveAnchorFrameId(key, known.id);
  setOpeningFramePinnedId(key, known?.id ?? addAnchorFrame(key, path));
}
