import { sceneKey } from "../continuity.ts";

/** A place of a scene for one picture. */
export interface PictureSlot {
  sceneNumber: number;
  shows: "location" | "opening frame" | "look" | "body shot";
  /** Whose look it is, and on whom; null while the role is uncast. */
  characterId?: string;
  actorId?: string | null;
  /** Of an opening frame. */
  faces?: FacesInScene;
}

/** The headshots of those whom a picture shows, by character id; null for whoever has none. */
export type FacesInScene = Record<string, string | null>;

/** Names the place among the orders of its film. */
export function placeOfPicture({ sceneNumber, shows, characterId = "", actorId }: PictureSlot): string {
  return [sceneKey(sceneNumber), shows, characterId, actorId ?? ""].join("/");
}
