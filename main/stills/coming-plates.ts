import path from "node:path";
import { setTimeout } from "node:timers/promises";
import { isSameName } from "../../common/screenplay/names.ts";
import { isSameLight, isSamePlace, isSameSide, settingIn } from "../../common/screenplay/settings.ts";
import { settingOf } from "../storage/film-part.ts";
import { sceneFolders } from "../storage/pictures/picture-files.ts";
import type { Studio } from "../studio.ts";
import type { LocationPlateRequest } from "./location-plate.ts";
import { fittingPlates, type PlateNote } from "./picture-notes.ts";

/** Two pictures of one place would be two places: whoever has none waits for the one that is being painted. */
interface ComingPlate {
  /** The folder of its scene. */
  folder: string;
  /** As it will lie beside the picture. */
  note: PlateNote;
  /** Null where none comes, or not soon: nobody waits for it any longer. */
  picture: Promise<string | null>;
}

const coming = new Set<ComingPlate>();
const longestWait = 5 * 60_000;

/** Others wait for this place from now on. */
export function expectPlate(folder: string, note: PlateNote, painted: Promise<string | null>): void {
  const tooLong = setTimeout(longestWait, null, { ref: false });
  const plate = { folder, note, picture: Promise.race([painted.catch(() => null), tooLong]) };
  coming.add(plate);
  // Before whoever waits for it looks again.
  void plate.picture.then(() => coming.delete(plate));
}

/** The next place to come that a scene would be given (`isIt`), or that its own would be painted after. */
export function comingPlate(
  studio: Studio,
  film: string,
  { sceneNumber, sceneHeading = "", locationDescription, samePlace, styleOverride }: LocationPlateRequest,
): { picture: ComingPlate["picture"]; isIt: boolean } | undefined {
  if (coming.size === 0) return undefined;
  const places = path.dirname(sceneFolders(studio, film, sceneNumber).media("Locations"));
  const wanted = settingOf(studio, film, sceneNumber, sceneHeading);
  const fits = fittingPlates(studio, film, { locationDescription, styleOverride });
  for (const { folder, note, picture } of coming) {
    if (path.dirname(folder) !== places || !note.shows || !fits("", note)) continue;
    const shown = settingIn([note.shows]);
    const isIt = isSamePlace(shown, wanted) && isSameLight(shown, wanted);
    const isOfLocation = isSameSide(shown, wanted) && isSameName(shown.location, wanted.location);
    if (isIt || (isOfLocation && !samePlace)) return { picture, isIt };
  }
  return undefined;
}
