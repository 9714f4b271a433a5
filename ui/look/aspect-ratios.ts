/** The frames a film can have, for the place where it will be seen. `width` and `height` are proportions. */
export const aspectRatioTiles = [
  { id: "9:16", label: "TikTok / Reels", sublabel: "9:16", width: 24, height: 42 },
  { id: "1:1", label: "Instagram", sublabel: "1:1", width: 32, height: 32 },
  { id: "16:9", label: "YouTube", sublabel: "16:9", width: 48, height: 27 },
  { id: "2.39:1", label: "Cinematic", sublabel: "2.39:1", width: 52, height: 22 },
  { id: "1.85:1", label: "Standard Film", sublabel: "1.85:1", width: 48, height: 26 },
] as const;

/** The frame of a film for which none was chosen. */
export const usualAspectRatio = "2.39:1";
