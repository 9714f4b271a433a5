import fs from "node:fs";
import path from "node:path";
import type { RememberedTexts } from "../../common/preferences.ts";
import { messageOf } from "../../common/result.ts";
import { replaceFile } from "../../desktop/replace-file.ts";
import { readJsonSafe } from "../storage/json-file.ts";
import type { Studio } from "../studio.ts";

/** The browser takes up to a minute to write down what its page remembers. Here it is on the disk at once, and goes back
 *  to the window with its page. */

export function rememberedTexts({ folders }: Studio): RememberedTexts {
  const file = fileIn(folders.data);
  const known = latest.get(file);
  if (known) return known;
  try {
    const texts: RememberedTexts = Object(readJsonSafe(file, {}));
    latest.set(file, texts);
    return texts;
  } catch (error) {
    console.warn("[window] What it remembered can't be read:", messageOf(error));
    return {};
  }
}

export function rememberTexts(studio: Studio, changed: RememberedTexts): void {
  const file = fileIn(studio.folders.data);
  const texts = { ...rememberedTexts(studio), ...changed };
  latest.set(file, texts);
  try {
    fs.mkdirSync(studio.folders.data, { recursive: true });
    // It names friends who were invited, and whoever has their token could come in their place.
    replaceFile(file, JSON.stringify(texts, null, 2));
  } catch (error) {
    // The next change brings them along.
    console.warn("[window] What it remembers can't be written down:", messageOf(error));
  }
}

/** Of this run, also while the disk is full. */
const latest = new Map<string, RememberedTexts>();

function fileIn(folder: string): string {
  return path.join(folder, "remembered.json");
}
