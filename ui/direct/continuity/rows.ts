import {
  looksOfRole,
  type SceneCharacterLook,
  type SceneContinuityRecord,
} from "../../../common/continuity.ts";
import type { CharacterPackage } from "../../../common/direct/prepared-scene.ts";

/** What is typed and accepted in the dialog. */
export interface ContinuityDraft {
  /** What they wear, by character id, as it stands in the boxes: one that was emptied stays so while one types. */
  wardrobes: Record<string, string>;
  /** The pictures that were accepted. */
  accepted: readonly string[];
}

/** A role of the scene with its actor, as the dialog shows them. */
export interface ContinuityCharacterRow {
  characterId: string;
  characterName: string;
  actorId: string;
  actorName: string;
  physicalDescription: string;
  wardrobeDescription: string;
  headshotPath: string | null;
  bodyShot: string | null;
  approved: boolean;
}

export function continuityRows(
  cast: readonly CharacterPackage[],
  scene: SceneContinuityRecord | null | undefined,
  draft: ContinuityDraft,
): ContinuityCharacterRow[] {
  return cast.flatMap(({ characterId, characterName, actor, sceneWardrobe, physicalDescription = "" }) => {
    if (!characterId || !actor) return [];
    const looks = looksOfRole(scene, { characterId, actorId: actor.id });
    const inUse = looks.find((look) => look.approved && look.bodyShot)?.bodyShot;
    const waiting = looks.find((look) => !look.approved && look.bodyShot)?.bodyShot;
    const bodyShot = waiting ?? inUse ?? null;
    return {
      ...{ characterId, characterName, actorId: actor.id, actorName: actor.name, physicalDescription },
      wardrobeDescription: draft.wardrobes[characterId] ?? sceneWardrobe?.description ?? "",
      headshotPath: actor.headshotPath ?? null,
      bodyShot,
      approved: bodyShot !== null && (bodyShot === inUse || draft.accepted.includes(bodyShot)),
    };
  });
}

/** How the rows stand in a locked scene. Renders read a role's looks under its own id first, and what was accepted here
 *  is what they are to show. */
export function lockedLooks(rows: readonly ContinuityCharacterRow[]): Record<string, SceneCharacterLook> {
  const looks: Record<string, SceneCharacterLook> = {};
  for (const { characterId, actorId, wardrobeDescription, bodyShot, approved } of rows) {
    const shot = { bodyShot, approved };
    // Whoever played the role before keeps their own picture, and is filmed in it when they come back.
    looks[characterId] = { wardrobeDescription, ...(approved && { ...shot, actorId }) };
    // Older words stand with the actor, who would take them along into another role.
    looks[actorId] = {
      ...looks[actorId],
      wardrobeDescription: undefined,
      ...(approved && { ...shot, characterId }),
    };
  }
  return looks;
}
