import type { CastLearnedFrom, SceneContinuityRecord } from "../continuity.ts";

/** A scene as it is written now. */
export type WrittenScene = Pick<CastLearnedFrom, "sceneHeading" | "sceneText">;

/** A scene's record as far as it fits the script: without the people and clothes of a former draft. What older films have
 *  doesn't say where it comes from, and is kept. */
export function withoutFormerCast(
  record: SceneContinuityRecord,
  written: WrittenScene,
): SceneContinuityRecord {
  const { characterWardrobe, openingPresence, castLearnedFrom, ...others } = record;
  return castLearnedFrom && !isAsWritten(castLearnedFrom, written) ? others : record;
}

function isAsWritten(learnedFrom: WrittenScene, { sceneHeading, sceneText }: WrittenScene): boolean {
  return learnedFrom.sceneHeading === sceneHeading && learnedFrom.sceneText === sceneText;
}
