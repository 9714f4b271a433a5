import fs from "node:fs";
import path from "node:path";
import type { ProductionLook } from "../../common/production-look.ts";
import { messageOf } from "../../common/result.ts";
import { readPlainFile } from "../../desktop/replace-file.ts";
import { isOnDisk } from "../media/media-files.ts";
import { askText } from "../services/gemini/ask.ts";
import { withCurrentPaths } from "../storage/current-path.ts";
import { readJsonSafe, writeJsonAtomic } from "../storage/json-file.ts";
import { projectMediaRoot } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";
import { fingerprint } from "./fingerprint.ts";

/** The record of a film's look, `current-style.json`. Fields that nobody here knows stay in it. */
export interface ProductionLookCache {
  active_style?: string | null;
  style_mode?: string | null;
  style_description?: string | null;
  /** The style bible, the prose that it was written from, and the key of all that went into it. */
  expanded_description?: string | null;
  style_prose?: string | null;
  bible_inputs_hash?: string | null;
  genre?: string | null;
  directing_style?: string | null;
  dp_style?: string | null;
  film_stock?: string | null;
  era?: string | null;
  custom_description?: string | null;
  style_ref1_path?: string | null;
  style_ref2_path?: string | null;
  style_ref3_path?: string | null;
  style_ref4_path?: string | null;
  actors_converted?: { actor_slug: string; converted: boolean; path: string }[];
  last_updated?: string;
}

/** The record as it stands on disk, with its pictures where they lie now; empty when there is none. */
export function readLookCache({ folders }: Studio, film: string): ProductionLookCache {
  return withCurrentPaths(folders, film, Object(readJsonSafe(cacheFile(film), {})));
}

export function writeLookCache(film: string, cache: ProductionLookCache): void {
  const file = cacheFile(film);
  fs.mkdirSync(path.dirname(file), { recursive: true });
  writeJsonAtomic(file, cache);
}

/** The film's look as every painter of pictures uses it. Null while the film has none. */
export function readProductionLook(studio: Studio, film: string): ProductionLook | null {
  if (!fs.existsSync(cacheFile(film))) return null;
  const cache = readLookCache(studio, film);
  if (Object.keys(cache).length === 0) return null;
  const [styleRef1Path, styleRef2Path, styleRef3Path, styleRef4Path] = referenceFields.map((field) =>
    isOnDisk(cache[field]) ? cache[field] : undefined,
  );
  return withoutGaps({
    styleName: cache.active_style,
    styleMode: cache.style_mode,
    styleDescription: cache.style_description ?? "",
    expandedDescription: cache.expanded_description,
    genre: cache.genre,
    directingStyle: cache.directing_style,
    dpStyle: cache.dp_style,
    filmStock: cache.film_stock,
    era: cache.era,
    customDescription: cache.custom_description,
    styleRef1Path,
    styleRef2Path,
    styleRef3Path,
    styleRef4Path,
  }) as unknown as ProductionLook;
}

/** The look in the best words there are, for prompts. */
export function lookInWords(look: ProductionLook | null): string {
  return look?.expandedDescription || look?.styleDescription || "cinematic film";
}

export interface StyleBibleRequest {
  /** What the bible is written from. */
  prose: string;
  styleMode: string;
  /** Pictures that show the look; those of the film's record when none are given. */
  refPaths?: string[];
  /** Names the look, in a film that has none yet. */
  slug: string;
}

/** The style bible for a look. It is written once: every render of the same look gets the same words. */
export async function getStyleBible(
  studio: Studio,
  film: string,
  { prose, styleMode, refPaths = [], slug }: StyleBibleRequest,
): Promise<{ bible: string; hash: string }> {
  const cache = readLookCache(studio, film);
  const references = referencesFor(cache, refPaths);
  const hash = bibleKey(studio, film, prose, styleMode, references);
  if (cache.bible_inputs_hash === hash && cache.expanded_description) {
    console.log(`[style-bible] HIT (${slug}) — bible stable, no re-expansion`);
    return { bible: cache.expanded_description, hash };
  }

  const reason = cache.bible_inputs_hash ? "prose-or-refs-changed" : "first";
  const earlier = readJsonSafe<Record<string, string>>(earlierBibles(film), {})[hash];
  console.log(`[style-bible] ${earlier ? "HIT (an earlier look)" : `EXPAND (${reason})`} — slug=${slug}`);
  const bible = earlier || (await expandStyleDescription(studio, prose, styleMode, references));
  try {
    // The bible took a while: somebody may have converted the cast meanwhile.
    const present = readLookCache(studio, film);
    writeLookCache(film, {
      ...present,
      active_style: present.active_style || slug,
      style_prose: prose,
      bible_inputs_hash: hash,
      expanded_description: bible,
    });
    const bibles = readJsonSafe<Record<string, string>>(earlierBibles(film), {});
    if (!earlier) writeJsonAtomic(earlierBibles(film), { ...bibles, [hash]: bible });
  } catch (error) {
    console.error("[style-bible] cache write failed (bible still returned):", messageOf(error));
  }
  return { bible, hash };
}

/** The key of the bible that a look has or would have, without having it written. */
export function bibleHashOf(
  studio: Studio,
  film: string,
  { prose, styleMode, refPaths = [] }: Omit<StyleBibleRequest, "slug">,
): string {
  return bibleKey(studio, film, prose, styleMode, referencesFor(readLookCache(studio, film), refPaths));
}

function referencesFor(cache: ProductionLookCache, refPaths: string[]): string[] {
  const given = refPaths.filter(Boolean);
  return given.length > 0 ? given : referenceFields.flatMap((field) => cache[field] || []);
}

/** Has the bible written anew before the next render. */
export function invalidateStyleBible(film: string): void {
  try {
    const cache = JSON.parse(readPlainFile(cacheFile(film)) ?? "");
    for (const field of ["expanded_description", "bible_inputs_hash", "style_prose"]) delete cache[field];
    writeLookCache(film, cache);
    fs.rmSync(earlierBibles(film), { force: true });
  } catch {
    // Without a record there is no bible either.
  }
  console.log("[styles] Style bible invalidated (record preserved) — next render re-expands");
}

/** Writes a short wish for a look out as technique. Models know labels badly, and names of people and films get a
 *  paid render refused. */
async function expandStyleDescription(
  studio: Studio,
  styleText: string,
  styleMode: string,
  references: string[],
): Promise<string> {
  console.log(
    `[production-look] Expanding style description for "${styleText}" (${styleMode}) via Gemini...`,
  );
  const analysis = await analyzeStyleReferences(studio, references);
  const question = {
    prompt: expansionPrompt(styleText, styleMode, analysis),
    config: { temperature: 0.3 },
  };

  let bible = await askText(studio, question);
  if (bible.length < shortestBible) {
    console.warn(
      `[production-look] Style expansion for "${styleText}" too short (${bible.length} chars) — retrying once`,
    );
    bible = await askText(studio, question);
  }
  if (bible.length < shortestBible) {
    throw new Error(
      `[production-look] expandStyleDescription produced no usable visual bible for "${styleText}" (${bible.length} chars after retry) — refusing to degrade to the bare style name.`,
    );
  }
  console.log(`[production-look] ━━━ STYLE BIBLE ━━━\n${bible}\n[production-look] ━━━━━━━━━━━━━━━━━━━`);
  return bible;
}

const shortestBible = 120;

/** What up to four pictures have in common, but for what they show. Empty when there are none, and when nobody could
 *  say. */
async function analyzeStyleReferences(studio: Studio, files: string[]): Promise<string> {
  const pictures = files.filter(isOnDisk).slice(0, 4);
  if (pictures.length === 0) return "";
  try {
    const seen = await askText(studio, {
      pictures,
      prompt: `These ${pictures.length} image(s) are the filmmaker's visual references. Describe the visual style they share in one dense paragraph that a cinematographer could execute: rendering technique, colour palette (name the actual dominant colours), contrast and grading, lighting quality and direction, texture and grain, composition tendencies, atmosphere. Describe only the look; ignore the subjects, people and places shown. No commentary.`,
      config: { temperature: 0.2 },
    });
    if (seen) {
      console.log(`[style-refs] Analyzed ${pictures.length} reference image(s): "${seen.slice(0, 140)}…"`);
    }
    return seen;
  } catch (error) {
    console.warn(
      "[style-refs] reference analysis failed (style text will come from the label alone):",
      messageOf(error),
    );
    return "";
  }
}

function expansionPrompt(styleText: string, styleMode: string, analysis: string): string {
  const production = styleMode === "animation" ? "an animated" : "a live-action film";
  return [
    "You are a visual development artist and animation historian.",
    `The chosen style: "${styleText}"`,
    `This is for ${production} production.`,
    "Write a detailed technical description of this style that an AI video generator can follow. Cover the rendering technique, line quality, colour palette (specific colours and how they relate), lighting approach, character proportions and facial style, background technique and detail, texture qualities, frame-rate feel where it applies, and the signature elements. Be extremely specific. Answer with one dense paragraph, without bullets or headers.",
    "Never name real directors, cinematographers, films, shows, studios, franchises, brands or people, even when the style text names them: such names make the video provider reject the render. Translate what makes that look distinctive into concrete technique.",
    "Leave out smoking, cigarettes, alcohol, weapons and any other sensitive props or dressing. Convey the style only through rendering, grading, lighting, composition and texture: the text is also used to restyle photographs of real actors, minors included, and must pass image safety review.",
    ...(analysis
      ? [
          `The filmmaker uploaded visual reference frames. An analysis of them: "${analysis}" It is authoritative for palette, grading, lighting and texture: fold it in and never contradict it.`,
        ]
      : []),
  ].join("\n\n");
}

/** Known by what went into the bible. A film's own pictures count by their place in the film, so that one that was
 *  copied or renamed keeps its words. */
function bibleKey(
  { folders }: Studio,
  film: string,
  prose: string,
  styleMode: string,
  references: string[],
): string {
  const media = projectMediaRoot(folders, film) + path.sep;
  const names = references.map((file) =>
    file.startsWith(media) ? file.slice(media.length) : file.replace(/^.*\.qvtr[/\\]/i, ""),
  );
  return fingerprint([prose, styleMode, names.join(","), "v2"].join("|"));
}

const referenceFields = ["style_ref1_path", "style_ref2_path", "style_ref3_path", "style_ref4_path"] as const;

/** All bibles of the film by their keys. Scenes may have looks of their own, and each finds its words again: its pictures
 *  were painted by them. */
function earlierBibles(film: string): string {
  return path.join(film, "production-look-cache", "bibles.json");
}

function cacheFile(film: string): string {
  return path.join(film, "production-look-cache", "current-style.json");
}

/** Absent and not null, as the window expects what isn't set. */
function withoutGaps(record: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== null && value !== undefined),
  );
}
