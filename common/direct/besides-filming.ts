/** What a take on Kling brings along that its length doesn't tell. */
export interface BesidesFilming {
  /** How many pictures it paints at most. */
  pictures: number;
  /** What they cost, in US dollars. */
  picturesCost: number;
  /** Who speaks and has no voice, in capitals. */
  withoutVoice: string[];
}
