import type { CharacterPackage } from "../../../common/direct/prepared-scene.ts";
import type { DirectorResult } from "../../../common/direct/run.ts";
import type { Order } from "../../../common/orders.ts";
import { sceneTitle } from "../../../common/screenplay/scene-numbers.ts";
import type { TakeMetadata } from "../../../common/takes.ts";
import { useProductionStore } from "../../stores/production.ts";
import { saveTakesNow, useTakesStore } from "../../stores/takes.ts";
import type { RunContext } from "../run-context.ts";
import { markNew } from "./new-takes.ts";

/** Enters what was filmed into the list of takes, and that list on the disk. Answers the take's id; null when it is there
 *  already. Without a context this window has not ordered it, and the result says how it was. */
export function recordTake(result: DirectorResult, context: RunContext | null): string | null {
  const { videoPath, sceneNumber = context?.sceneNumber } = result;
  if (!videoPath) return null;
  if (sceneNumber === undefined) {
    console.log(
      "[director] ctx-less success with no sceneNumber on result — relying on disk-scan backstop to recover:",
      videoPath,
    );
    return null;
  }
  const { takes, addTake, updateTake, getNextTakeNumber } = useTakesStore.getState();
  const known = takes.find(({ metadata }) => metadata.filePath === videoPath);
  const isFromDisk = known?.id.endsWith("_disk");
  if (known && !isFromDisk) {
    console.log(
      "[director] ctx-less completion for an already-recorded take — skipping duplicate:",
      videoPath,
    );
    return null;
  }
  const ordered = context ? howItWasOrdered(context) : result.ordered;
  if (!ordered) {
    console.log(
      "[director] Recording take WITHOUT ctx (context lost — sleep/dropped-broadcast/recovery). scene",
      sceneNumber,
      videoPath,
    );
  }

  const isPickupShot = Boolean(result.isPickupShot || context?.pickupPrompt !== undefined);
  const about = {
    sceneNumber,
    segmentNumber: result.segmentCount || 1,
    takeNumber: known?.takeNumber ?? getNextTakeNumber(sceneNumber),
  };
  const metadata: TakeMetadata = {
    sceneHeading: `Scene ${sceneNumber}`,
    // First: it may have lain in a film that somebody sent.
    ...ordered,
    ...about,
    createdAt: new Date().toISOString(),
    duration: result.durationSeconds || 8,
    // Whoever found it on the disk may have rated it.
    rating: known?.metadata.rating ?? "unrated",
    filePath: videoPath,
    ...whatWasFilmed(result),
    ...(isPickupShot && { isPickupShot }),
  };
  // Clips on the timeline go by the id.
  if (known) updateTake(known.id, { ...about, metadata });
  const id = known?.id ?? addTake({ ...about, metadata });
  saveTakesNow();
  markNew(id);
  return id;
}

/** One that no window has recorded: the studio ended too soon, or another film was open. */
export function takeInTake({ about: { result } }: Order<"take">) {
  if (!recordTake(result, null)) return null;
  const { sceneNumber = 0, ordered } = result;
  const { scenes } = useProductionStore.getState();
  return {
    text: sceneTitle(scenes, sceneNumber, ordered?.sceneHeading),
    ...({ room: "direct", sceneNumber } as const),
  };
}

function whatWasFilmed(result: DirectorResult): Partial<TakeMetadata> {
  const { takeLabel, videoModel, openingFramePath, maxChunks, plan, cost } = result;
  return withoutEmpty({
    ...{ coverageLabel: takeLabel, videoModel, openingFramePath, maxChunks, plan, cost },
    pickupPrompt: result.pickupPrompt,
    segmentDescriptions: result.segmentDescriptions,
    perShotPrompts: result.perShotPrompts,
    referenceImagePaths: result.referenceImagePaths,
    renderWarnings: result.warnings,
  });
}

/** For the take's record. */
export function howItWasOrdered({
  sceneHeading,
  settings,
  notes,
  directorNotes,
  pickupPrompt,
  cast,
}: Omit<RunContext, "film">): Partial<TakeMetadata> {
  const { filmStock, directingStyle, dpStyle, aspectRatio, era } = settings;
  return {
    sceneHeading,
    ...withoutEmpty({
      ...{ filmStock, directingStyle, dpStyle, aspectRatio, era },
      notesBeforeTake: directorNotes,
      castDirection: notes?.castNotes,
      dpDirection: notes?.dpNotes,
      setDirection: notes?.setNotes,
      ...(pickupPrompt && { pickupPrompt }),
    }),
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
