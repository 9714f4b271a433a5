import type { IconName } from "../../kit/icon.tsx";

/** A section of the lookbook: a folder of items. Its id is the folder's name. */
export interface LookbookSection {
  id: string;
  label: string;
  icon: IconName;
}

export interface LookbookEntry {
  /** Names the entry where it folds, and where pictures are dropped on its head. */
  key: string;
  label: string;
  icon: IconName;
  /** The scenes of the script have none. Pictures dropped on the head go into the first. */
  sections: readonly LookbookSection[];
}

/** What the lookbook shows, top to bottom. The film's own sections follow. */
export const lookbookLayout: readonly LookbookEntry[] = [
  { key: "scenes", label: "Scenes", icon: "film", sections: [] },
  entry("locations", "Locations", "home"),
  {
    key: "chars-actors",
    label: "Characters & Actors",
    icon: "people",
    sections: [
      { id: "characters", label: "Characters", icon: "man" },
      { id: "actors", label: "Actors", icon: "user" },
    ],
  },
  entry("opening-frames", "Opening Frame", "image"),
  entry("storyboards", "Storyboard", "fit"),
  entry("props", "Props", "star"),
  entry("mood-tone", "Mood & Tone", "heart"),
  entry("compositions", "Compositions", "crop"),
  entry("color", "Color", "sparkle"),
];

/** The sections that every film has. */
export const lookbookFolders = lookbookLayout.flatMap(({ sections }) => sections);

/** An entry that is one section. */
export function entry(id: string, label: string, icon: IconName): LookbookEntry {
  return { key: id, label, icon, sections: [{ id, label, icon }] };
}
