/** One of Google's models, as it is asked. */
export interface GoogleModel {
  name: string;
  /** How long it thinks first: a level, or for the older ones so many tokens. Absent where a model decides for itself. */
  thinking?: "LOW" | number;
  /** How much it may think and write together, in tokens. A level sets thinking no limit, so it needs room. */
  maxOutputTokens?: number;
}

/** The longest answer that any of them gives. */
export const longestAnswer = 65_536;

const asText = { thinking: "LOW", maxOutputTokens: longestAnswer } as const;
const asPlanner = { thinking: "LOW", maxOutputTokens: longestAnswer / 2 } as const;

/** Who is asked for what, the first that answers. Google retires a model after a year or so: the last names of each
 *  list are closed to new keys, and still serve older ones. */
export const googleModels = {
  /** Chats, scripts, briefs and descriptions. */
  texts: [
    { name: "gemini-3.5-flash-lite", ...asText },
    { name: "gemini-3.6-flash", ...asText },
    { name: "gemini-2.5-flash", ...asText, thinking: 1024 },
  ],
  /** Those that break a scene down into shots. */
  planners: [
    { name: "gemini-3.8-flash", ...asPlanner },
    { name: "gemini-3.6-flash", ...asPlanner },
    { name: "gemini-3.5-flash-lite", ...asPlanner },
    { name: "gemini-2.5-pro", ...asPlanner, thinking: 2048 },
    { name: "gemini-2.5-flash", ...asPlanner, thinking: 2048 },
  ],
  pictures: [
    { name: "gemini-3.1-flash-image" },
    { name: "gemini-3.1-flash-lite-image" },
    { name: "gemini-3.1-flash-image-preview" },
  ],
  /** Two that film-makers choose by name: only who follows them at Google paints in their place. */
  "nano-banana": [{ name: "gemini-3.1-flash-lite-image" }, { name: "gemini-2.5-flash-image" }],
  "nano-banana-pro": [{ name: "gemini-3-pro-image" }, { name: "gemini-3-pro-image-preview" }],
} satisfies Record<string, [GoogleModel, ...GoogleModel[]]>;

export type GoogleUse = keyof typeof googleModels;
export type ChosenPainter = Extract<GoogleUse, "nano-banana" | "nano-banana-pro">;
