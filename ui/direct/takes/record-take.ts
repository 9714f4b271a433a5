import type { CharacterPackage } from "../../../common/direct/prepared-scene.ts";
import type { FinishedTake, RunAddress } from "../../../common/direct/run.ts";
import type { TakeMetadata } from "../../../common/takes.ts";
import { filmSettings } from "../../stores/project.ts";
import { saveTakesNow, useTakesStore } from "../../stores/takes.ts";
import { markNew } from "./new-takes.ts";

/** Enters what was filmed into the list of takes, and that list on the disk. Answers the take's id; null when it is there
 *  already. */
export function recordTake(
  filmed: Omit<FinishedTake, keyof RunAddress>,
  { sceneNumber = 0, ...ordered }: Partial<TakeMetadata>,
): string | null {
  const { videoPath } = filmed;
  const { takes, addTake, updateTake, getNextTakeNumber } = useTakesStore.getState();
  const known = takes.find(({ metadata }) => metadata.filePath === videoPath);
  // Whoever found it on the disk knows nothing of how it was ordered.
  if (known && !known.id.endsWith("_disk")) return null;

  const isTaken = takes.some(
    (take) => take !== known && take.sceneNumber === sceneNumber && take.takeNumber === known?.takeNumber,
  );
  const about = {
    sceneNumber,
    segmentNumber: filmed.segmentCount || 1,
    // On the disk it was counted among the files of its folder, and not all takes lie there.
    takeNumber: known && !isTaken ? known.takeNumber : getNextTakeNumber(sceneNumber),
  };
  const metadata: TakeMetadata = {
    sceneHeading: `Scene ${sceneNumber}`,
    // First: it may have lain in a film that somebody sent.
    ...withoutEmpty(ordered),
    ...about,
    createdAt: new Date().toISOString(),
    duration: filmed.durationSeconds || 8,
    // It may have been rated since.
    rating: known?.metadata.rating ?? "unrated",
    filePath: videoPath,
    ...whatWasFilmed(filmed),
    // Without the mark it would be shown nowhere.
    ...((ordered.isPickupShot || sceneNumber === 0) && { isPickupShot: true }),
  };
  // Clips on the timeline go by the id.
  if (known) updateTake(known.id, { ...about, metadata });
  const id = known?.id ?? addTake({ ...about, metadata });
  saveTakesNow();
  markNew(id);
  return id;
}

function whatWasFilmed(filmed: Parameters<typeof recordTake>[0]): Partial<TakeMetadata> {
  const { videoModel, openingFramePath, maxChunks, plan, cost } = filmed;
  return withoutEmpty({
    ...{ videoModel, openingFramePath, maxChunks, plan, cost },
    segmentDescriptions: filmed.segmentDescriptions,
    perShotPrompts: filmed.perShotPrompts,
    referenceImagePaths: filmed.referenceImagePaths,
    renderWarnings: filmed.warnings,
  });
}

/** For the take's record: the look of the film and who plays whom, as things stand now. */
export function howItIsOrdered(cast: CharacterPackage[]): Partial<TakeMetadata> {
  const { filmStock, directingStyle, dpStyle, aspectRatio, era } = filmSettings();
  return {
    ...{ filmStock, directingStyle, dpStyle, aspectRatio, era },
    characterConsistency: cast.map(whoPlayed),
  };
}

function whoPlayed(pack: CharacterPackage): object {
  const { characterName, actor, physicalDescription, sceneWardrobe } = pack;
  const { voiceReferenceSample, voiceId, dialogueText } = pack;
  return withoutEmpty({
    ...{ characterName, actorName: actor?.name, actorId: actor?.id, physicalDescription },
    wardrobeDescription: sceneWardrobe?.description,
    ...{ voiceDescription: actor?.voiceDescription, voiceReferenceSample, voiceId, dialogueText },
  });
}

/** A cost of 0 is a fact and is kept; empty texts and lists say nothing and are left out. */
function withoutEmpty<Fields extends object>(fields: Fields): Fields {
  const isKnown = (value: unknown) =>
    typeof value === "number" || (Array.isArray(value) ? value.length > 0 : value);
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => isKnown(value))) as Fields;
}
