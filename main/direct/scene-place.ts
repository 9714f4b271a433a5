import type { SceneContinuityRecord } from "../../common/continuity.ts";
import { messageOf } from "../../common/result.ts";
import { isOnDisk } from "../media/media-files.ts";
import { uploadReference } from "../services/model-host/upload.ts";
import { generateLocationPlate } from "../stills/location-plate.ts";
import { newestPlate, whatWasSeen } from "../stills/picture-notes.ts";
import { describeSlotImage } from "../stills/scene-texts.ts";
import type { Run } from "./engine.ts";
import type { SceneFacts } from "./scene-facts.ts";

/** A local picture, and where the hosted models see it. */
export interface SentPicture {
  path: string;
  url: string;
}

export interface ScenePlace {
  /** The place without anybody in it. */
  plate: SentPicture | null;
  /** Empty when nobody could say. */
  description: string;
  isChosen: boolean;
}

export async function sendPicture({ studio }: Run, path: string): Promise<SentPicture> {
  return { path, url: await uploadReference(studio, path) };
}

/** Finds the place that a scene plays in: the user's picture of it, else the one of earlier takes, else a new one. */
export async function findPlace(facts: SceneFacts): Promise<ScenePlace> {
  const { run, chosen, stored } = facts;
  const written = writtenPlace(chosen, stored);
  const picture = chosen.skipLocationImage ? null : chosen.locationImagePath;
  let plate: SentPicture | null = null;
  const isChosen = isOnDisk(picture);
  if (isChosen) {
    try {
      plate = await sendPicture(run, picture);
      console.log(`[cascade] Location plate: user-set → ${picture}`);
    } catch (error) {
      run.warn(`Couldn't load the scene's location image — ${messageOf(error)}`);
    }
  }
  plate ??= await paintedPlate(facts, written);
  const description = written || (plate ? await describePlace(facts, isChosen ? picture : plate.path) : "");
  return { plate, description, isChosen: isChosen && description !== "" };
}

/** The picture that there is of a scene's place: the user's, else the one of earlier takes. */
export function plateOnDisk(facts: SceneFacts): string | null {
  const { locationImagePath, skipLocationImage } = facts.chosen;
  return !skipLocationImage && isOnDisk(locationImagePath) ? locationImagePath : earlierPlate(facts);
}

/** The same room for every take, as long as it fits the scene. */
function earlierPlate({ run, sceneNumber, sceneHeading, chosen, stored }: SceneFacts): string | null {
  const switchedOff = chosen.skipLocationImage ? chosen.locationImagePath : null;
  const newerThan = [chosen.clearedLocationImagePath, switchedOff].filter((file) => file != null);
  const locationDescription = writtenPlace(chosen, stored) || undefined;
  const wanted = { sceneNumber, sceneHeading, locationDescription, newerThan };
  return run.film && newestPlate(run.studio, run.film, wanted);
}

function writtenPlace(...scenes: SceneContinuityRecord[]): string {
  return scenes.map(({ locationDescription }) => locationDescription?.trim()).find(Boolean) ?? "";
}

async function paintedPlate(facts: SceneFacts, written: string): Promise<SentPicture | null> {
  const { run, sceneNumber, sceneHeading, sceneActionText, aspect } = facts;
  if (!run.film) return null;
  const scene = { sceneNumber, sceneHeading, locationDescription: written || undefined };
  try {
    const known = earlierPlate(facts);
    if (!known) run.report("preparing");
    const plate =
      known ??
      (await generateLocationPlate(run.studio, run.film, {
        ...scene,
        sceneDescription: sceneActionText || sceneHeading,
        targetAspectRatio: aspect,
      }));
    console.log(`[cascade] Location plate: ${known ? "of an earlier take" : "auto-generated"} → ${plate}`);
    return await sendPicture(run, plate);
  } catch (error) {
    console.warn("[cascade] No location plate:", messageOf(error));
    run.warn("Could not generate a location plate — composites will be less grounded in the environment.");
    return null;
  }
}

async function describePlace({ run, learned }: SceneFacts, picture: string): Promise<string> {
  const seen = whatWasSeen(picture) ?? (await describeSlotImage(run.studio, picture, "location")).textTwin;
  if (seen) learned.locationDescription = seen;
  return seen;
}
