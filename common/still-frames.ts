/** Frames of the stills that are painted for a film, by its aspect. Stills that are only padded for a video model
 *  have sizes of their own. */
export const stillFrameSizes: Readonly<Record<string, { width: number; height: number }>> = {
  "16:9": { width: 1280, height: 720 },
  "9:16": { width: 720, height: 1280 },
  "1:1": { width: 720, height: 720 },
  "4:3": { width: 960, height: 720 },
  "2.39:1": { width: 1280, height: 534 },
  "1.85:1": { width: 1280, height: 692 },
};
