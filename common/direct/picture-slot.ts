/** A place of a scene for one picture. */
export interface PictureSlot {
  sceneNumber: number;
  shows: "location" | "opening frame" | "look" | "body shot";
  /** Whose look it is, and on whom; null while the role is uncast. */
  characterId?: string;
  actorId?: string | null;
}
