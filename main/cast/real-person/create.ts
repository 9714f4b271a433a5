import fs from "node:fs";
import path from "node:path";
import { assumedAgeAndBuild, notSpecified, writtenAgeAndBuild } from "../../../common/cast/appearance.ts";
import { headshotAmong, type RealPersonRequest, withPortraits } from "../../../common/cast/real-person.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import { uniqueTime } from "../../../common/identifiers.ts";
import { messageOf } from "../../../common/result.ts";
import type { PageRequest } from "../../handlers.ts";
import { isOnDisk } from "../../media/media-files.ts";
import { orderInWork } from "../../order-in-work.ts";
import { changeActorLibrary } from "../../storage/actor-library.ts";
import type { Studio } from "../../studio.ts";
import { actorFolder } from "../actor-folders.ts";
import { writeCharacterBible } from "./character-bible.ts";
import { addPhotos } from "./photos.ts";
import { takePortraits } from "./shoot.ts";

const tag = "[actor:create-real-person]";

/** Every picture may fail: the actor is made all the same. */
export async function createRealPerson(
  studio: Studio,
  person: RealPersonRequest,
  request: PageRequest,
): Promise<ActorRecord> {
  const { vitals, hollywoodDescription, referencePhotosBase64 } = person;
  request.push("actor:creation-progress", {
    phase: "synthesizing",
    message: "Writing your character bible...",
  });
  const bible = await writeCharacterBible(studio, person);
  console.log(`${tag} Synthesized: ${bible.slice(0, 150)}…`);

  const id = `real-person-${uniqueTime(studio.clock.now())}`;
  const folder = actorFolder(studio.folders, id);
  const references = path.join(folder, "references");
  fs.mkdirSync(references);
  await addPhotos(references, referencePhotosBase64);
  console.log(`${tag} Saved ${referencePhotosBase64.length} reference photos`);

  const portraits = await takePortraits(studio, request, {
    folder,
    options: person.renderOptions,
    hollywoodDescription,
    body: [
      vitals.build && `Body type: ${vitals.build}`,
      vitals.height && `Height: ${vitals.height}`,
      vitals.weight && `Weight: ${vitals.weight}`,
    ]
      .filter(Boolean)
      .join(". "),
    opening: "Generating your actor card...",
    tag,
  });

  request.push("actor:creation-progress", {
    phase: "saving",
    message: "Saving to your actor library...",
  });
  const recording = path.join(folder, "voice-sample.wav");
  const actor: ActorRecord = {
    ...describedBy(person),
    id,
    createdAt: new Date(studio.clock.now()).toISOString(),
    synthesizedDescription: bible,
    description: bible,
    images: portraits,
    generatedImages: withPortraits([], portraits),
    headshotPath: headshotAmong(portraits) ?? null,
    voiceSamplePath: isOnDisk(recording) ? recording : undefined,
  };
  // Until they are finished, or given up, the order holds whoever was ordered.
  if (!orderInWork.getStore()) addToLibrary(studio, actor);
  request.push("actor:creation-progress", { phase: "complete", actor, message: "Your actor is ready!" });
  return actor;
}

function addToLibrary(studio: Studio, actor: ActorRecord): void {
  try {
    const actors = changeActorLibrary(studio.folders, (library) => [...library, actor]);
    console.log(`${tag} ✓ Saved to global-actors.json (${actors.length} total actors)`);
  } catch (error) {
    // The window has the actor and saves it again.
    console.warn(`${tag} The library was left as it is:`, messageOf(error));
  }
}

function describedBy(person: RealPersonRequest): Omit<ActorRecord, "id"> {
  const { vitals, influences, hollywoodDescription, referencePhotosBase64, userId, userEmail } = person;
  return {
    isRealPerson: true,
    createdByUserId: userId || "",
    createdByEmail: userEmail || "",
    vitals,
    influences,
    hollywoodDescription,
    referencePhotoCount: referencePhotosBase64.length,
    name: vitals.name || "Unnamed Actor",
    source: "custom",
    ...assumedAgeAndBuild,
    ...writtenAgeAndBuild(vitals),
    gender: vitals.gender || "unspecified",
    ethnicity: vitals.ethnicity || notSpecified,
    height: vitals.height || notSpecified,
    skinTone: vitals.skinTone || notSpecified,
    weight: vitals.weight || undefined,
    hairColor: vitals.hair || notSpecified,
    hairStyle: "",
    eyeColor: vitals.eyes || notSpecified,
    distinguishingFeatures: vitals.distinguishingFeatures || "",
    influences_combined: [influences?.actingInfluences, influences?.training, influences?.knownFor]
      .filter(Boolean)
      .join("\n"),
    consistencyScore: 90,
    projectsUsed: 0,
    scenesUsed: 0,
    wardrobes: [],
    creationMethod: "real-person",
    isFavorite: false,
  };
}
