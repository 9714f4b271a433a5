import { type PlaceQuestion, unwantedPlaces } from "../../common/direct/scene-place.ts";
import { isSameSide } from "../../common/screenplay/breakdown.ts";
import { parseSceneHeading, sameTime, splitAtDashes } from "../../common/screenplay/headings.ts";
import { isSameName, plainName } from "../../common/screenplay/names.ts";
import { isOnDisk } from "../media/media-files.ts";
import { fittingPlates, plateNote, platesOnDisk } from "../stills/picture-notes.ts";
import { partAsWritten, sceneFields } from "../storage/film-part.ts";
import type { Studio } from "../studio.ts";

/** A picture of a location, which several scenes may have. */
interface SharedPlate {
  picture: string;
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
  const { sceneHeading, sceneLocation, sceneContinuityPacket, styleContext } = question;
  const scene = sceneContinuityPacket ?? {};
  if (scene.skipLocationImage) return { picture: null };

  const ofLocation = sceneLocation?.canonicalRenderPath;
  const plates: SharedPlate[] = [
    ...(isOnDisk(ofLocation) ? [{ picture: ofLocation, heading: plateNote(ofLocation)?.sceneHeading }] : []),
    ...platesOfScenes(studio, film, question),
  ];
  const fits = fittingPlates(studio, film, {
    locationDescription: words,
    styleOverride: { look: styleContext },
  });
  const unwanted = unwantedPlaces(scene);
  const shared = plates.filter(
    ({ picture, heading }) =>
      !unwanted.includes(picture) && isSameSide(heading, sceneHeading) && fits(picture),
  );
  const alike = shared.find(({ heading }) => looksTheSame(heading, sceneHeading));
  if (alike) return { picture: alike.picture };
  return { picture: null, ...(shared[0] && { samePlace: shared[0].picture }) };
}

/** What takes have painted, for this scene too while it played at another time. What was removed from a scene is not
 *  found there again. */
function platesOfScenes(studio: Studio, film: string, question: PlaceQuestion): SharedPlate[] {
  const { sceneNumber, sceneHeading = "", sceneLocation, sceneContinuityPacket } = question;
  const { location } = parseSceneHeading(sceneHeading);
  const headings = new Map(
    partAsWritten(studio, film, "scenes").map(({ number, heading }) => [number, heading]),
  );
  return (sceneLocation?.scenes ?? []).flatMap((number) => {
    const scene = number === sceneNumber ? sceneContinuityPacket : sceneFields(studio, film, number, ofPlace);
    return platesOnDisk(studio, film, number, unwantedPlaces(scene ?? {}))
      .map((picture) => ({ picture, heading: plateNote(picture)?.sceneHeading ?? headings.get(number) }))
      .filter(({ heading }) => isSameName(parseSceneHeading(heading ?? "").location, location));
  });
}

const ofPlace = ["clearedLocationImagePath", "skipLocationImage", "locationImagePath"] as const;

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
