import type { CharacterRecord, LocationRecord, SceneRecord } from "../production.ts";
import type { ScriptBlock } from "./blocks.ts";
import {
  groupScenesByLocation,
  headingsToScenes,
  listSceneHeadings,
  type SceneFields,
  sceneHeadingPattern,
} from "./headings.ts";
import { buildSceneCharacterIndex } from "./names.ts";

/** What the script means for the film's stored scenes and characters. Only what differs is listed, so that a
 *  pause in typing redraws and saves nothing without need. */
export interface SceneChanges {
  /** The whole new scene list, in which untouched records are the stored ones; null when nothing differs. */
  scenes: SceneRecord[] | null;
  characters: SceneList[];
}

export interface LocationChanges {
  locations: SceneList[];
  newLocations: { name: string; scenes: number[] }[];
}

/** The record with this id is now in these scenes. */
export interface SceneList {
  id: string;
  scenes: number[];
}

/** Derives the scenes and who is in them. What other rooms of the studio keep on a scene stays with its number,
 *  and a link once made lasts as long as its scene. `typing` is the number of the heading under the cursor:
 *  a new one waits until the cursor has left it, of a known one only the location waits. */
export function deriveScenes(
  blocks: ScriptBlock[],
  stored: { scenes: SceneRecord[]; characters: CharacterRecord[] },
  typing?: number,
): SceneChanges {
  const records = new Map(stored.scenes.map((scene) => [scene.number, scene]));
  const derived = headingsToScenes(listSceneHeadings(blocks)).flatMap((scene) => {
    const record = records.get(scene.number);
    if (scene.number !== typing) return layOver(record, scene);
    return record ? layOver(record, { ...scene, location: record.location }) : [];
  });

  const index = buildSceneCharacterIndex(blocks, stored.characters.map(capitalName));
  const idOf = new Map(
    stored.characters.toReversed().map((character) => [capitalName(character), character.id]),
  );

  const scenes = derived.map((scene) => {
    const named = [...(index.get(scene.number) ?? [])].flatMap((name) => idOf.get(name) ?? []);
    const next = { ...scene, characterIds: [...new Set([...named, ...(scene.characterIds ?? [])])] };
    const record = records.get(scene.number);
    return record && isSameScene(record, next) ? record : next;
  });

  const characters = stored.characters.flatMap((character) => {
    const isIn = ({ number, characterIds }: SceneRecord) =>
      character.scenes?.includes(number) ||
      index.get(number)?.has(capitalName(character)) ||
      characterIds?.includes(character.id);
    const numbers = derived.filter(isIn).map((scene) => scene.number);
    return isSameList(character.scenes, numbers) ? [] : { id: character.id, scenes: numbers };
  });

  return { scenes: isSameList(stored.scenes, scenes) ? null : scenes, characters };
}

/** Derives where the film plays. Locations are never removed here. */
export function deriveLocations(
  scenes: SceneRecord[],
  stored: LocationRecord[],
  typing?: number,
): LocationChanges {
  const changes: LocationChanges = { locations: [], newLocations: [] };
  for (const group of groupScenesByLocation(scenes)) {
    const finished = scenes.find((scene) => scene.location === group.name && scene.number !== typing);
    const known = stored.find((location) => location.name.toUpperCase() === group.name.toUpperCase());
    if (!finished || !sceneHeadingPattern.test(finished.heading)) continue;
    if (!known) changes.newLocations.push(group);
    else if (!isSameList(known.scenes, group.scenes)) {
      changes.locations.push({ id: known.id, scenes: group.scenes });
    }
  }
  return changes;
}

function capitalName(character: CharacterRecord): string {
  return character.name.trim().toUpperCase();
}

function layOver(record: SceneRecord | undefined, scene: SceneFields): SceneRecord {
  const merged: SceneRecord = { ...record, ...scene };
  if (!scene.timeOfDay) delete merged.timeOfDay;
  return merged;
}

/** A heading that only moved, because something above it was edited, is no change. */
function isSameScene(record: SceneRecord, next: SceneRecord): boolean {
  return JSON.stringify({ ...record, position: 0 }) === JSON.stringify({ ...next, position: 0 });
}

function isSameList(before: readonly unknown[] | undefined, after: readonly unknown[]): boolean {
  return before?.length === after.length && after.every((entry, index) => entry === before[index]);
}
