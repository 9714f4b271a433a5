/** What a take needs besides the filming. */
export interface BesidesFilming {
  /** How many pictures it paints at most. */
  pictures: number;
  /** How many more, should the costume designer change somebody's clothes. */
  picturesIfRedressed: number;
  /** Who speaks and has no voice, in capitals. */
  withoutVoice: string[];
  /** Whose photo is gone from the disk, and whom nothing else shows. */
  lostPhotos: string[];
}
