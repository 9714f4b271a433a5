import path from "node:path";
import { wholeWordsOf } from "../../common/cut-text.ts";
import type { ProductionLook } from "../../common/production-look.ts";
import type { ProjectSettings } from "../../common/project.ts";
import { readJsonSafe } from "../storage/json-file.ts";
import { projectFiles } from "../storage/project-files.ts";

/** What every prompt for a picture has to mind. */

/** Models refuse a paid render for one name of a director. */
export const noRealNames =
  "Name no real director, cinematographer, film, studio, brand, actor or other person, even when the style names them: put what makes them distinctive into technique.";

/** So much of a film's look is told: one of the catalog, and after it the film-maker's own words. */
export function toldStyle(style: string): string {
  return wholeWordsOf(style, 1200);
}

/** A place in the film-maker's words. Some write a page. */
export function toldPlace(description: string): string {
  return wholeWordsOf(description, 2000);
}

/** Whether a film is drawn. Its look is that of the last take; its settings say what it has become since. */
export function isDrawn(film: string, look: ProductionLook | null): boolean {
  const { contentMode } = readJsonSafe<ProjectSettings>(path.join(film, projectFiles.settings), {});
  return (contentMode ?? look?.styleMode) === "animation";
}

/** What a picture of the film is, for models that otherwise make a photo of everything. */
export function kindOfPicture(isDrawn: boolean): string {
  return isDrawn
    ? "frame of an animated film in the art style of the references, not a photograph,"
    : "photorealistic cinematic film still";
}
