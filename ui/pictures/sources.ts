import type { SceneBinImages } from "../../bridge/contracts/pictures.ts";
import type { IconName } from "../kit/icon.tsx";

/** Where pictures are chosen from. */

export const assetLibrarySections = [
  { id: "locations", label: "Locations", folderKey: "locations", icon: "home" },
  { id: "actors", label: "Actors", folderKey: "actors", icon: "user" },
  { id: "characters", label: "Characters", folderKey: "characters", icon: "man" },
  { id: "props", label: "Props", folderKey: "props", icon: "star" },
  { id: "storyboards", label: "Storyboards", folderKey: "storyboards", icon: "film" },
  { id: "opening-frames", label: "Opening Frames", folderKey: "opening-frames", icon: "image" },
] as const satisfies { id: string; label: string; folderKey: string; icon: IconName }[];

export type LibrarySection = (typeof assetLibrarySections)[number]["folderKey"];

export const librarySectionLabels = new Map<string, string>(
  assetLibrarySections.map(({ folderKey, label }) => [folderKey, label]),
);

export type PictureList = "renders" | "captures" | LibrarySection;

/** What the chooser shows: a list, a scene by its number, or the place for photos from outside. */
export type PictureView = "upload" | PictureList | number;

export const sceneBinSources = [
  { id: "captures", label: "Captures" },
  { id: "keyframes", label: "Opening Frames" },
  { id: "storyboards", label: "Storyboards" },
  { id: "actors", label: "Actors" },
  { id: "creator", label: "Creator" },
] as const;

export type SceneBinSource = (typeof sceneBinSources)[number]["id"];

/** The groups of a scene's pictures from one source. Only what the Create tab made comes in several. */
export function picturesOfScene(bin: SceneBinImages, source: SceneBinSource): SceneBinImages["renders"] {
  if (source === "creator") return bin.renders;
  const paths = bin[source] ?? [];
  return paths.length > 0 ? [{ section: source, paths }] : [];
}

/** Captures are opened by hand only. */
export function firstFilled(bin: SceneBinImages): SceneBinSource {
  const order = ["keyframes", "storyboards", "actors"] as const;
  return order.find((source) => bin[source].length > 0) ?? "creator";
}
