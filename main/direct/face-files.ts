import fs from "node:fs";
import path from "node:path";
import { filmMeant } from "../storage/film-meant.ts";
import type { Studio } from "../studio.ts";

/** Where faces and takes with new ones lie. Null without a film. */
export function takesFolder(studio: Studio, projectPath: string): string | null {
  const film = filmMeant(studio, projectPath);
  if (!film) return null;
  const folder = path.join(film, "takes");
  fs.mkdirSync(folder, { recursive: true });
  return folder;
}

export function photoType(file: string): string {
  if (/\.jpe?g$/i.test(file)) return "image/jpeg";
  return /\.png$/i.test(file) ? "image/png" : "image/webp";
}
