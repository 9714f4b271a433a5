import type { SceneContinuity, SceneContinuityRecord } from "../../common/continuity.ts";
import { withLearned, withRenamedRole } from "../../common/direct/learned-cast.ts";
import { hasStyle, type RenamedRole } from "../../common/project.ts";
import { hasScriptText } from "../../common/screenplay/stored-screenplay.ts";
import type { Guard } from "./document-change.ts";

/** The window's stores can be empty for a moment: an editor that has not loaded yet, a reset before a load. The
 *  guards keep a save of such a moment from replacing real work. */

export function emptyGuard(label: string): Guard {
  return refuseWhen(
    isEmptyValue,
    `[save-guard] REFUSED to overwrite non-empty ${label} with EMPTY data — keeping the on-disk version. (Blocks the save-wipes-real-data bug class.)`,
  );
}

export const screenplayGuard = refuseWhen(
  (screenplay) => !hasScriptText(screenplay),
  "[save-guard] REFUSED to overwrite screenplay.json containing real text with a TEXTUALLY-EMPTY doc (fresh-editor save). Keeping the on-disk version.",
);

export const stylesGuard = refuseWhen(
  (settings) => !settings || !hasStyle(settings),
  "[save-guard] REFUSED to overwrite styles.json (real style on disk) with default/empty settings — keeping the on-disk version.",
);

/** The same for a film in which roles got other names since they were found out about. */
export function continuityGuardFor(renamedRoles: RenamedRole[] = []): Guard {
  if (renamedRoles.length === 0) return continuityGuard;
  return (incoming, onDisk, warnings) => {
    const stored = Object.entries(Object(onDisk) as SceneContinuity).map(([key, scene]) => [
      key,
      renamedRoles.reduce((record, { from, to }) => record && withRenamedRole(record, from, to), scene),
    ]);
    return continuityGuard(incoming, Object.fromEntries(stored), warnings);
  };
}

/** What takes have found out about a scene is written past the window, which may not know it yet: it is carried over from
 *  disk. */
export const continuityGuard: Guard = (incoming, onDisk, warnings) => {
  if (isEmptyValue(onDisk)) return { write: incoming };
  if (isEmptyValue(incoming)) {
    warnings.push(
      "[save-guard] REFUSED to overwrite scene-continuity.json with EMPTY {} — keeping the on-disk version.",
    );
    return null;
  }
  const stored = onDisk as Record<string, SceneContinuityRecord | null>;
  const scenes = Object.entries(incoming as Record<string, SceneContinuityRecord | null>);
  return {
    write: Object.fromEntries(
      scenes.map(([key, record]) => {
        const before = stored[key];
        return [key, record && before ? withStoredFields(key, record, before, warnings) : record];
      }),
    ),
  };
};

function withStoredFields(
  key: string,
  incoming: SceneContinuityRecord,
  stored: SceneContinuityRecord,
  warnings: string[],
): SceneContinuityRecord {
  const record = { ...incoming };
  const preserved = (field: string, why: string) =>
    warnings.push(`[save-guard] Preserved on-disk ${field} for ${key} (${why}).`);

  // What is on disk may name its files where they lay on another computer.
  const [removed, present] = [incoming.clearedLocationImagePath, stored.locationImagePath].map(endOfPath);
  const userRemovedImage = removed === present;
  if (!record.locationImagePath && stored.locationImagePath && !userRemovedImage) {
    record.locationImagePath = stored.locationImagePath;
    preserved("locationImagePath", "incoming was null — link-wipe blocked");
  }
  if (isEmptyValue(record.characterWardrobe) && !isEmptyValue(stored.characterWardrobe)) {
    preserved("characterWardrobe", "incoming was empty — wardrobe-cache wipe blocked");
  }
  if (isEmptyValue(record.openingPresence) && !isEmptyValue(stored.openingPresence)) {
    preserved("openingPresence", "incoming was empty — presence-cache wipe blocked");
  }
  // An empty text is the writer's wish; only a field that is not there at all was lost.
  if (record.locationDescription === undefined && textOf(stored.locationDescription).trim()) {
    record.locationDescription = stored.locationDescription;
    preserved("locationDescription", "field absent from incoming save");
  }
  return withLearned(record, stored);
}

function endOfPath(file: unknown): string {
  return textOf(file).split("/").slice(-2).join("/");
}

/** Documents come from anywhere. What is no text must not keep a film from being saved. */
function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

function refuseWhen(isEmpty: (value: unknown) => boolean, warning: string): Guard {
  return (incoming, onDisk, warnings) => {
    if (!isEmpty(incoming) || isEmpty(onDisk)) return { write: incoming };
    warnings.push(warning);
    return null;
  };
}

/** True for nothing at all, an empty list and an empty record; false for the empty text, 0 and false. */
export function isEmptyValue(value: unknown): boolean {
  if (value === null || value === undefined) return true;
  return typeof value === "object" && Object.keys(value).length === 0;
}
