import fs from "node:fs";
import path from "node:path";
import { type MarkupConfig, markupDefaults } from "../../common/prices.ts";
import { writeJsonAtomic } from "../storage/json-file.ts";
import type { Studio } from "../studio.ts";

const fileIn = (folder: string) => path.join(folder, "markup-config.json");

/** What is added to the services' prices, as the administrator set it. */
export function loadMarkupConfig(studio: Studio): void {
  const file = fileIn(studio.folders.data);
  studio.markup = { ...markupDefaults };
  if (!fs.existsSync(file)) {
    console.log("[markup] No config file found, using defaults (12% global)");
    return;
  }
  try {
    studio.markup = { ...markupDefaults, ...JSON.parse(fs.readFileSync(file, "utf8")) };
    console.log("[markup] Config loaded:", JSON.stringify(studio.markup));
  } catch (error) {
    console.warn("[markup] Failed to load config, using defaults:", error);
  }
}

/** Stores exactly what is given; in force are the defaults with it laid over. */
export function saveMarkupConfig(studio: Studio, config: Partial<MarkupConfig>): void {
  fs.mkdirSync(studio.folders.data, { recursive: true });
  writeJsonAtomic(fileIn(studio.folders.data), config);
  studio.markup = { ...markupDefaults, ...config };
  console.log("[markup] Config saved:", JSON.stringify(studio.markup));
}
