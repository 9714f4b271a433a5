import type { Appearance } from "./cast/appearance.ts";

/** The breakdown of a film: who is in it, where it plays, its scenes and its shot types. */

export interface CharacterRecord extends Appearance {
  id: string;
  name: string;
  source?: "script" | "manual";
  scenes: number[];
  sceneWardrobes: WardrobeRecord[];
  castActorId?: string | null;
  description?: string;
  age?: string;
  /** Worn in every scene that has no wardrobe of its own. */
  defaultWardrobe?: { id?: string; description?: string; scenes?: number[]; referenceImagePath?: string };
  createdAt: string;
  updatedAt: string;
}

export interface WardrobeRecord {
  id: string;
  description?: string;
  scenes?: number[];
  referenceImagePath?: string;
}

export interface LocationRecord {
  id: string;
  name: string;
  scenes: number[];
  referenceImages: string[];
  isSet: boolean;
  description?: string;
  mood?: string;
  setNotes?: string;
  canonicalRenderPath?: string;
  createdAt: string;
  updatedAt: string;
}

export interface SceneRecord {
  /** The scene's own, which it keeps for good. People see its place in the list, `shownNumber`. */
  number: number;
  heading: string;
  location: string;
  intExt: IntExt;
  timeOfDay?: string;
  /** What the line above its heading says: "FLASHBACK:", or false for "END FLASHBACK." */
  isFlashback?: boolean;
  /** Where the heading block started in the editor's document when this scene last changed. */
  position: number;
  characterIds?: string[];
  sceneProps?: { imagePath: string; label: string }[];
  directionNotes?: string;
  locationNotes?: string;
}

export type IntExt = "INT" | "EXT" | "INT/EXT";

export interface ShotRecord {
  id: string;
  name: string;
  description: string;
  fromScript: boolean;
  createdAt: string;
  updatedAt: string;
}

/** Older films keep actors here; today's actors are `ActorRecord`s. */
export interface ProductionActorRecord {
  id: string;
  name: string;
  facePhotos: Record<string, string>;
  bodyPhotos: Record<string, string>;
  isBuiltIn: boolean;
  createdAt: string;
  updatedAt: string;
}
