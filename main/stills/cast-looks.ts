import fs from "node:fs";
import path from "node:path";
import type { StyleContext } from "../../common/direct/request.ts";
import { isPathSegment } from "../../common/path-segments.ts";
import { lookName, slugifyName } from "../../common/slugs.ts";
import { isOnDisk } from "../media/media-files.ts";
import { readActorLibrary } from "../storage/actor-library.ts";
import { entriesOf } from "../storage/folder-entries.ts";
import { readJsonSafe } from "../storage/json-file.ts";
import { projectMediaRoot } from "../storage/media-folder.ts";
import type { Folders, Studio } from "../studio.ts";
import { askedLook } from "./asked-look.ts";
import { faceIn, notedFace } from "./picture-notes.ts";
import { readLookCache } from "./style-bible.ts";

export interface SeedanceCastMember {
  characterName: string;
  actorName?: string;
  actorId?: string | null;
  /** The actor's present face. */
  headshotPath?: string | null;
  /** The user wants this character filmed from the description alone. */
  refDisabled?: boolean;
  /** A picture that the user chose instead of the styled headshot. */
  refOverridePath?: string | null;
}

type Named = Pick<SeedanceCastMember, "characterName" | "actorName">;

export interface StyledCastRef extends Named {
  /** Prompts call the picture `[Image<n>]`. */
  elementIndex: number;
  styledHeadshotPath: string;
}

/** The pictures that tell Seedance who is who, and the characters that still have none in this look. */
export function collectStyledCastRefs(
  { folders }: Pick<Studio, "folders">,
  cast: SeedanceCastMember[],
  styleName: string,
  projectPath: string,
): { refs: StyledCastRef[]; missing: Named[] } {
  const refs: StyledCastRef[] = [];
  const missing: Named[] = [];
  for (const { characterName, actorName, actorId, headshotPath, refDisabled, refOverridePath } of cast) {
    const name = actorName || characterName;
    if (refDisabled || !(refOverridePath || name)) continue;
    const slug = slugifyName(name, actorId);
    const styledHeadshotPath =
      refOverridePath || findStyledHeadshot(folders, slug, styleName, projectPath, headshotPath);
    if (styledHeadshotPath) {
      refs.push({ characterName, actorName, elementIndex: refs.length + 1, styledHeadshotPath });
    } else missing.push({ characterName, actorName });
  }
  return { refs, missing };
}

/** An actor's headshot in the look of a film. Older films keep it among their own files. With `face`, the actor's
 *  present headshot, one that was made from another face does not count. */
export function findStyledHeadshot(
  folders: Folders,
  actorSlug: string,
  styleName: string,
  projectPath: string,
  face?: string | null,
): string | null {
  if (!projectPath || !isPathSegment(actorSlug) || !isPathSegment(styleName)) return null;
  const places = [
    path.join(lookFolder(folders, projectPath, actorSlug, styleName), "headshot.png"),
    path.join(projectPath, "actors", actorSlug, "production-looks", styleName, "headshot.png"),
  ];
  const headshot = places.find(isOnDisk);
  return headshot && showsFace(headshot, face) ? headshot : null;
}

/** Names a look's folders in a film. Older films have looks in other alphabets under what is Latin in them, and so several
 *  under one name. Where the cast was painted there for this one, nobody pays for it again. */
export function lookNameIn(studio: Studio, film: string | null, style: StyleContext): string {
  const manner = style.directingStyle || style.animationStyle || "";
  const name = lookName(style);
  const former = lookName({ ...style, directingStyle: manner.replaceAll(/[^ -~]/g, " ") });
  if (!film || name === former) return name;
  const { words } = askedLook(studio, film, style);
  const beginning = manner.trim().slice(0, 40);
  const isThere = castInLook(studio, film, former).some(({ headshot }) => {
    const metadata = path.join(path.dirname(headshot), "metadata.json");
    const painted = readJsonSafe<Partial<StyledLookMetadata>>(metadata, {}).style_description ?? "";
    // What follows may have changed since, which makes no other look elsewhere either.
    return painted === words || painted.startsWith(beginning);
  });
  return isThere ? former : name;
}

/** What an actor's look was made from, kept beside it. */
export interface StyledLookMetadata {
  style_name: string;
  style_mode?: string;
  style_description: string;
  expanded_description: string | null;
  bible_hash: string | null;
  original_headshot: string;
  generated_at: string;
  model: string;
  approved: boolean;
  headshot_hash: string;
}

export function lookFolder(folders: Folders, film: string, actorSlug: string, styleName: string): string {
  return path.join(projectMediaRoot(folders, film), "Style", actorSlug, styleName);
}

/** Everybody who has a headshot in a look, by their folders. */
export function castInLook({ folders }: Pick<Studio, "folders">, film: string, styleName: string) {
  const actors = [path.join(projectMediaRoot(folders, film), "Style"), path.join(film, "actors")].flatMap(
    (folder) => entriesOf(folder).map(({ name }) => name),
  );
  return [...new Set(actors)].flatMap((slug) => {
    const headshot = findStyledHeadshot(folders, slug, styleName, film);
    return headshot ? { slug, headshot } : [];
  });
}

/** Looks from before faces were noted count as they are. */
export function showsFace(styledHeadshot: string, face?: string | null): boolean {
  if (!isOnDisk(face)) return true;
  const noted = notedFace(styledHeadshot);
  return !noted || noted === faceIn(face);
}

/** For requests that know an actor's folder only: the face that the library has for them. */
export function facesInLibrary({ folders }: Pick<Studio, "folders">): (actorSlug: string) => string | null {
  try {
    const faces = new Map(
      readActorLibrary(folders).map(({ id, name, headshotPath }) => [slugifyName(name, id), headshotPath]),
    );
    return (slug) => faces.get(slug) ?? null;
  } catch {
    return () => null;
  }
}

/** The headshots that the last conversions brought into the film's look, by the actor's folder. */
export function readConvertedLooks(studio: Studio, film: string): Record<string, string> {
  const faceOf = facesInLibrary(studio);
  const { actors_converted = [] } = readLookCache(studio, film);
  return Object.fromEntries(
    actors_converted
      .filter(({ actor_slug, converted, path }) => {
        return converted && isOnDisk(path) && showsFace(path, faceOf(actor_slug));
      })
      .map(({ actor_slug, path }) => [actor_slug, path]),
  );
}

/** Earlier headshots of an actor in one look, or in all looks of the film, newest first. */
export function listStyleVersions(
  { folders }: Pick<Studio, "folders">,
  actorSlug: string,
  film: string,
  styleName?: string | null,
): string[] {
  const actor = path.join(projectMediaRoot(folders, film), "Style", actorSlug);
  const looks = styleName ? [styleName] : entriesOf(actor).map(({ name }) => name);
  const versions = looks.flatMap((look) => {
    const folder = path.join(actor, look, "versions");
    return entriesOf(folder)
      .filter(({ name }) => /\.(png|jpe?g)$/i.test(name))
      .map(({ name }) => path.join(folder, name));
  });
  const times = new Map(versions.map((file) => [file, timeOf(file)]));
  return versions.sort((one, other) => times.get(other)! - times.get(one)!);
}

/** A version is named by its time: the file's own is another one in a copied film. */
function timeOf(version: string): number {
  const { name } = path.parse(version);
  if (/^\d{10,}$/.test(name)) return Number(name);
  return fs.statSync(version, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
