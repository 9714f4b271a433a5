import { firstPicture } from "../../common/direct/first-picture.ts";
import type { DirectorCastMember } from "../../common/direct/request.ts";
import { isOnDisk } from "../media/media-files.ts";
import type { CalledRole } from "./called-role.ts";
import { knownFrame } from "./compose-frame.ts";
import { singleOn } from "./coverage-single.ts";
import { engineFor } from "./engines/engine-for.ts";
import { filmOnKling } from "./engines/kling.ts";
import { filmOnSeedance } from "./engines/seedance.ts";
import { formerFrame, groupFrame, inGroupFrame } from "./engines/seedance-opening.ts";
import { framedCast, frameRequest, knownPresence } from "./first-frame.ts";
import { dressed } from "./scene-clothes.ts";
import type { KnownScene } from "./scene-facts.ts";

/** What a take begins with. */
export interface FrameToFilm {
  picture: string | null;
  /** For the take, from its place and cast. Without a picture it is painted first. */
  isComposed?: boolean;
  /** Who is put into it, as far as that is known. */
  shows?: string;
}

/** The frame that was chosen, else the one that was composed from the same place, faces and clothes. */
export function frameToFilm(scene: KnownScene, plate: string | null, people: CalledRole[]): FrameToFilm {
  // A single that began with everybody could not be cut against the others.
  const chosen = singleOn(scene.request) ? undefined : firstPicture(scene.chosen, isOnDisk);
  if (chosen) return { picture: chosen.imagePath };
  const engine = engineFor(scene.request);
  if (engine === filmOnKling) return frameOnKling(scene, plate, people);
  return engine === filmOnSeedance ? frameOnSeedance(scene, plate, people) : { picture: null };
}

function frameOnKling(scene: KnownScene, plate: string | null, people: CalledRole[]): FrameToFilm {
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

function frameOnSeedance(scene: KnownScene, plate: string | null, people: CalledRole[]): FrameToFilm {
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
