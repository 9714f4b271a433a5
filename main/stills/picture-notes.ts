import path from "node:path";
import type { StyleOverride } from "../../common/production-look.ts";
import { screenTestLook, screenTestSlug } from "../../common/slugs.ts";
import { oneLine } from "../../common/words.ts";
import { isOnDisk } from "../media/media-files.ts";
import { entriesOf } from "../storage/folder-entries.ts";
import { readJsonSafe, writeJsonAtomic } from "../storage/json-file.ts";
import { sceneFolders } from "../storage/pictures/picture-files.ts";
import type { Studio } from "../studio.ts";
import { fingerprint, pictureFingerprint } from "./fingerprint.ts";
import { readLookCache } from "./style-bible.ts";

/** A painted picture serves its scene again as long as it fits: the same room in every take, the same face, the same
 *  clothes. What it was painted from stands in a note beside it, under the same name. A picture without a note comes
 *  from the user, and always fits. */

/** Beside a place. */
export interface PlateNote {
  sceneHeading?: string;
  locationDescription?: string;
  /** What somebody saw in the finished picture. It may have become the scene's description since. */
  seenInPicture?: string;
  look: PaintedLook;
}

/** Beside a screen test. */
export interface ScreenTestNote {
  actorName: string;
  characterName?: string;
  /** As `faceIn` knows it. */
  face?: string;
  wardrobe?: string;
  /** Whole, as the picture's name has room for its beginning only. */
  styleName?: string;
}

/** What is known of the look that a picture was painted in. */
interface PaintedLook {
  styleText?: string;
  bibleHash?: string;
  styleName?: string;
}

/** The look in which pictures are painted now: the scene's own words for it, and the film's. */
export function lookOfNow(studio: Studio, film: string, override?: StyleOverride): PaintedLook {
  const { active_style, bible_inputs_hash } = readLookCache(studio, film);
  return {
    styleText: override?.styleText || undefined,
    bibleHash: bible_inputs_hash ?? undefined,
    styleName: active_style ?? undefined,
  };
}

/** `note` is one of the above. One that comes late was written down with its picture's order. */
export function writeNote(picture: string, note: object): void {
  writeJsonAtomic(noteFile(picture), note);
}

/** Keeps what was seen in a painted place. Once a scene is described by it, the place still fits. */
export function noteWhatIsSeen(plate: string, description: string): void {
  const note = readJsonSafe<PlateNote | null>(noteFile(plate), null);
  if (note?.look) writeNote(plate, { ...note, seenInPicture: description });
}

/** What somebody saw in a painted place; the same words for every take. */
export function whatWasSeen(plate: string): string | undefined {
  return readJsonSafe<Partial<PlateNote>>(noteFile(plate), {}).seenInPicture;
}

/** The clothes that somebody wears in a screen test. */
export function clothesIn(screenTest: string): string | undefined {
  return readJsonSafe<Partial<ScreenTestNote>>(noteFile(screenTest), {}).wardrobe;
}

export interface WantedPlate {
  sceneNumber: number;
  /** What the scene leaves blank fits every place. */
  sceneHeading?: string;
  locationDescription?: string;
  styleOverride?: StyleOverride;
  /** Pictures that the user did not want: only newer ones are looked at. */
  newerThan?: string[];
}

/** The newest picture of a scene's place that fits, painted or brought along by the user. */
export function newestPlate(studio: Studio, film: string, wanted: WantedPlate): string | null {
  const { sceneNumber, sceneHeading, locationDescription, styleOverride, newerThan = [] } = wanted;
  const look = lookOfNow(studio, film, styleOverride);
  const oldest = Math.max(-1, ...newerThan.map(timeInName));
  const folder = sceneFolders(studio, film, sceneNumber).media("Locations");
  return newest(
    picturesIn(folder, /^reference-.*\.(jpg|png)$/i).filter((plate) => {
      if (timeInName(plate) <= oldest) return false;
      const note = readJsonSafe<PlateNote | null>(noteFile(plate), null);
      if (!note) return true;
      const descriptions = [note.locationDescription, note.seenInPicture];
      return (
        fits(sceneHeading, [note.sceneHeading]) &&
        fits(locationDescription, descriptions) &&
        isSameLook(note.look, look)
      );
    }),
  );
}

export interface WantedScreenTest {
  sceneNumber: number;
  actorName: string;
  /** Any look where it is absent, and so with all below. */
  styleName?: string;
  characterName?: string;
  /** The picture of the place in which the actor stands; null for a test without one. */
  locationImagePath?: string | null;
  /** Any picture of the actor's present face. */
  facePath?: string | null;
  wardrobe?: string;
}

/** An actor's newest screen test for a scene that fits. */
export function newestScreenTest(studio: Studio, film: string, wanted: WantedScreenTest): string | null {
  const { sceneNumber, actorName, characterName, styleName, locationImagePath, facePath, wardrobe } = wanted;
  const scene = sceneFolders(studio, film, sceneNumber);
  const slug = screenTestSlug(actorName);
  const face = isOnDisk(facePath) ? faceIn(facePath) : undefined;
  const tests = [scene.media("ScreenTests"), scene.inFilm("screen-tests")].flatMap((folder) =>
    picturesIn(folder, /__.*\.jpg$/i),
  );
  return newest(
    tests.filter((test) => {
      const [actor, look, place] = path.basename(test).split("__");
      if (actor !== slug) return false;
      if (styleName !== undefined && look !== screenTestLook(styleName)) return false;
      if (locationImagePath !== undefined && place !== locationTag(locationImagePath)) return false;
      const note = readJsonSafe<ScreenTestNote | null>(noteFile(test), null);
      // Names in other alphabets leave nothing in a file's name that would tell their actors apart.
      if (!note) return slug !== "";
      return (
        fits(actorName, [note.actorName]) &&
        fits(characterName, [note.characterName ?? characterName]) &&
        fits(styleName, [note.styleName ?? styleName]) &&
        fits(face, [note.face ?? face]) &&
        fits(wardrobe, [note.wardrobe ?? wardrobe])
      );
    }),
  );
}

/** The place in the name of a screen test. It goes by the name of the place's picture. */
export function locationTag(locationImagePath?: string | null): string {
  return locationImagePath ? `loc-${fingerprint(path.basename(locationImagePath)).slice(0, 8)}` : "loc-none";
}

/** Tells faces apart, whatever the file is called and wherever it lies. A headshot in the film's look and a screen test
 *  show the face that they were made from. */
export function faceIn(picture: string): string {
  const { face } = readJsonSafe<Partial<ScreenTestNote>>(noteFile(picture), {});
  const { headshot_hash } = readJsonSafe<{ headshot_hash?: string }>(
    path.join(path.dirname(picture), "metadata.json"),
    {},
  );
  return face ?? headshot_hash ?? pictureFingerprint(picture);
}

function noteFile(picture: string): string {
  return `${picture.slice(0, -path.extname(picture).length)}.json`;
}

function picturesIn(folder: string, name: RegExp): string[] {
  return entriesOf(folder)
    .filter((entry) => !entry.isDirectory() && name.test(entry.name))
    .map((entry) => path.join(folder, entry.name));
}

function newest(pictures: string[]): string | null {
  return pictures.toSorted((one, other) => timeInName(other) - timeInName(one))[0] ?? null;
}

/** When a picture was made. File times change with every copy. */
function timeInName(picture: string): number {
  return Number(
    path
      .basename(picture)
      .match(/\d{10,}/g)
      ?.at(-1) ?? 0,
  );
}

function fits(wanted: string | undefined, found: (string | undefined)[]): boolean {
  // What was read from a film can be null.
  const plain = (text?: string | null) => oneLine(text ?? "").toLowerCase();
  return !plain(wanted) || found.some((text) => plain(text) === plain(wanted));
}

/** The most exact thing that is known of both decides. */
function isSameLook(one: PaintedLook = {}, other: PaintedLook): boolean {
  for (const detail of ["styleText", "bibleHash", "styleName"] as const) {
    if (one[detail] && other[detail]) return one[detail] === other[detail];
  }
  return true;
}
