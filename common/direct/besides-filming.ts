import type { CallSheet } from "./call-sheet.ts";

/** What a take needs besides the filming. */
export interface BesidesFilming extends Pick<CallSheet, "lostPhotos" | "faceless"> {
  /** How many pictures it paints at most. */
  pictures: number;
  /** How many more, should the costume designer change somebody's clothes. */
  picturesIfRedressed: number;
  /** Who speaks and has no voice, in capitals. */
  withoutVoice: string[];
}
