import { sceneKey } from "../../common/continuity.ts";
import { type PlaceQuestion, unwantedPlaces } from "../../common/direct/scene-place.ts";
import { isSameSide } from "../../common/screenplay/breakdown.ts";
import { parseSceneHeading, sameTime, splitAtDashes } from "../../common/screenplay/headings.ts";
import { isSameName, plainName } from "../../common/screenplay/names.ts";
import { isOnDisk } from "../media/media-files.ts";
import { fittingPlates, type PlateNote, plateNote, platesOnDisk } from "../stills/picture-notes.ts";
import { partAsWritten } from "../storage/film-part.ts";
import type { Studio } from "../studio.ts";

/** A picture of a location, which several scenes may have. */
interface SharedPlate {
  picture: string;
  note: PlateNote | null;
  /** Of the scene that it was painted for, as far as anybody knows. */
  heading?: string;
}

/** The place as it was painted for the location, or for a scene that plays there: this one's `picture`, or only the
 *  `samePlace` by another light or in another room. `words` describe it for this scene. */
export function sharedPlace(
  studio: Studio,
  film: string,
  question: PlaceQuestion,
  words: string,
): { picture: string | null; samePlace?: string } {
  const { sceneHeading, sceneContinuityPacket, styleContext } = question;
  const scene = sceneContinuityPacket ?? {};
  if (scene.skipLocationImage) return { picture: null };

  const fits = fittingPlates(studio, film, {
    locationDescription: words,
    styleOverride: { look: styleContext },
  });
  const unwanted = unwantedPlaces(scene);
  let samePlace: string | undefined;
  for (const { picture, note, heading } of platesOfLocation(studio, film, question)) {
    if (unwanted.includes(picture) || !isSameSide(heading, sceneHeading) || !fits(picture, note)) continue;
    if (looksTheSame(heading, sceneHeading)) return { picture };
    samePlace ??= picture;
  }
  return { picture: null, ...(samePlace && { samePlace }) };
}

/** The location's own, then what takes have painted, for this scene too while it played at another time. What was removed
 *  from a scene is not found there again. A whole film may play at one place: only as many are read as are wanted. */
function* platesOfLocation(studio: Studio, film: string, question: PlaceQuestion): Generator<SharedPlate> {
  const { sceneNumber, sceneHeading = "", sceneLocation, sceneContinuityPacket } = question;
  const { canonicalRenderPath: picture, scenes = [] } = sceneLocation ?? {};
  if (isOnDisk(picture)) {
    const note = plateNote(picture);
    yield { picture, note, heading: note?.sceneHeading };
  }
  if (scenes.length === 0) return;
  const { location } = parseSceneHeading(sceneHeading);
  const headings = new Map(
    partAsWritten(studio, film, "scenes").map(({ number, heading }) => [number, heading]),
  );
  const records = partAsWritten(studio, film, "sceneContinuity");
  for (const number of scenes) {
    const scene = number === sceneNumber ? sceneContinuityPacket : records[sceneKey(number)];
    for (const picture of platesOnDisk(studio, film, number, unwantedPlaces(scene ?? {}))) {
      const note = plateNote(picture);
      const heading = note?.sceneHeading ?? headings.get(number);
      if (isSameName(parseSceneHeading(heading ?? "").location, location)) yield { picture, note, heading };
    }
  }
}

/** By day a place looks different than by night, and a house has several rooms. What the scene leaves open fits. */
function looksTheSame(painted: string | undefined, heading = ""): boolean {
  if (!painted) return true;
  const [shown, wanted] = [painted, heading].map((heading) =>
    splitAtDashes(plainName(heading))
      .slice(1)
      .filter((words) => !sameTime.test(words)),
  );
  return wanted!.every((words, i) => words === shown![i]);
}
