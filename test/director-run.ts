import fs from "node:fs";
import path from "node:path";
import type { DirectorCastMember, DirectorRequest } from "../common/direct/request.ts";
import type { Run } from "../main/direct/engine.ts";
import type { Studio } from "../main/studio.ts";
import { smallPicture } from "./small-picture.ts";

/** A run that only notes what it is told, for the stages that it calls. */
export interface NotedRun extends Run {
  readonly phases: string[];
  readonly warnings: string[];
  /** Those that were shown while the run went on. */
  readonly shown: string[];
}

export function notedRun(studio: Studio, takeFolder: string, request: DirectorRequest): NotedRun {
  fs.mkdirSync(takeFolder, { recursive: true });
  const [phases, warnings, shown]: string[][] = [[], [], []];
  return {
    studio,
    request,
    film: studio.project.path,
    takeFolder,
    temporaryFiles: [],
    temporaryVoices: [],
    phases: phases!,
    warnings: warnings!,
    shown: shown!,
    ordersLastClip: () => {},
    report: (...step) => void phases!.push(step.filter((part) => part !== undefined).join(" ")),
    warn(message, when) {
      warnings!.push(message);
      if (when) shown!.push(message);
    },
  };
}

/** A role played by an actor who has a face, made in the folder. */
export async function playedMember(
  folder: string,
  characterName: string,
  background: string,
): Promise<DirectorCastMember> {
  const headshotPath = await smallPicture(path.join(folder, `${characterName}.png`), background);
  return castMember(characterName, { actorId: `actor-${characterName}`, headshotPath });
}

/** A role, with all that a request has to say of it. */
export function castMember(
  characterName: string,
  about: Partial<DirectorCastMember> = {},
): DirectorCastMember {
  return {
    characterName,
    actorName: characterName,
    actorId: null,
    characterId: null,
    headshotPath: null,
    physicalDescription: "",
    wardrobeDescription: "",
    actorDescription: "",
    influences: "",
    roleDescription: "",
    voiceDescription: "",
    voiceId: null,
    ...about,
  };
}
