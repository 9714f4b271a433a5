import type { DirectorCastMember } from "../../common/direct/request.ts";
import { isOnDisk } from "../media/media-files.ts";
import type { CalledRole } from "./called-role.ts";
import { knownFrame } from "./compose-frame.ts";
import { engineFor } from "./engines/engine-for.ts";
import { filmOnKling } from "./engines/kling.ts";
import { filmOnSeedance } from "./engines/seedance.ts";
import { formerFrame, groupFrame, inGroupFrame } from "./engines/seedance-opening.ts";
import { chosenPicture, framedCast, frameRequest, knownPresence } from "./first-frame.ts";
import { dressed } from "./scene-clothes.ts";
import type { KnownScene } from "./scene-facts.ts";

/** The picture that a take begins with, on the call sheet. */
export interface CalledFrame {
  picture: string | null;
  /** For the take, from its place and cast. Without a picture it is painted first. */
  isComposed?: boolean;
  /** Who is put into it, as far as that is known. */
  shows?: string;
}

/** The frame that was chosen, else the one that was composed from the same place, faces and clothes. */
export function callFrame(scene: KnownScene, plate: string | null, people: CalledRole[]): CalledFrame {
  const chosen = chosenPicture(scene);
  if (chosen) return { picture: chosen };
  const engine = engineFor(scene.request);
  if (engine === filmOnKling) return frameOnKling(scene, plate, people);
  return engine === filmOnSeedance ? frameOnSeedance(scene, plate, people) : { picture: null };
}

function frameOnKling(scene: KnownScene, plate: string | null, people: CalledRole[]): CalledFrame {
  const cast = people.map(({ member, face, shown, clothes }) => ({
    ...member,
    face: shown,
    // Who is in no picture isn't dressed either.
    wardrobe: face ? clothes.words || clothes.wornBefore : undefined,
  }));
  const presence = knownPresence(scene, cast);
  if (!presence) return { picture: null, isComposed: true };
  const framed = scene.film ? framedCast(scene, cast, presence) : [];
  if (framed.length === 0) return { picture: plate };
  const isReady = plate && framed.every(isPainted);
  const request = isReady && frameRequest(scene, plate, framed, presence);
  return { picture: request ? knownFrame(scene, request) : null, isComposed: true, shows: namesIn(framed) };
}

function frameOnSeedance(scene: KnownScene, plate: string | null, people: CalledRole[]): CalledFrame {
  const cast = people.map(({ member, shown, face }) => ({ ...member, face: shown, picture: shown ?? face }));
  const framed = inGroupFrame(scene, dressed(scene, cast));
  if (framed.length === 0 || !scene.film) return { picture: formerFrame(scene) };
  const isReady = plate && framed.every(isPainted);
  const picture = isReady ? knownFrame(scene, groupFrame(scene, framed, plate)) : null;
  return { picture, isComposed: true, shows: namesIn(framed) };
}

function namesIn(framed: DirectorCastMember[]): string {
  return framed.map(({ characterName }) => characterName).join(", ");
}

function isPainted({ face, headshotPath }: DirectorCastMember & { face: string | null }): boolean {
  return face !== null || !isOnDisk(headshotPath);
}
