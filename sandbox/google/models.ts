import type { Question } from "./question.ts";

interface Model {
  paints?: true;
  /** The `thinkingLevel`s that it takes. */
  levels: string[];
  /** The one that it has by itself. */
  level?: string;
}

const everyLevel = ["MINIMAL", "LOW", "MEDIUM", "HIGH"];

/** What a key of this week reaches. */
const offered: Record<string, Model> = {
  "gemini-3.8-flash": { levels: ["LOW", "MEDIUM", "HIGH"], level: "MEDIUM" },
  "gemini-3.6-flash": { levels: everyLevel, level: "MEDIUM" },
  "gemini-3.5-flash-lite": { levels: everyLevel },
  "gemini-3.1-flash-image": { paints: true, levels: ["MINIMAL", "HIGH"] },
  "gemini-3.1-flash-lite-image": { paints: true, levels: ["MINIMAL", "HIGH"] },
  "gemini-3-pro-image": { paints: true, levels: [] },
};

/** What is retired or closed to new keys, and who took its place. */
const successors: Record<string, string> = {
  "gemini-2.5-flash": "gemini-3.5-flash-lite",
  "gemini-2.5-pro": "gemini-3.8-flash",
  "gemini-3.1-flash-image-preview": "gemini-3.1-flash-image",
  "gemini-3-pro-image-preview": "gemini-3-pro-image",
  "gemini-2.5-flash-image": "gemini-3.1-flash-lite-image",
};

/** Thinking takes as long as it takes: no level has a limit. */
const thoughts: Record<string, number> = { LOW: 1500, MEDIUM: 5000, HIGH: 15_000 };

export const paints = (name: string) => offered[name]?.paints ?? false;

/** What a model that isn't offered answers. */
export function whyMissing(name: string): string | undefined {
  if (Object.hasOwn(offered, name)) return undefined;
  const successor = successors[name];
  return successor
    ? `This model models/${name} is no longer available to new users. Please use models/${successor} instead.`
    : `models/${name} is not found for API version v1beta, or is not supported for generateContent. Call ListModels to see the list of available models and their supported methods.`;
}

/** What a model doesn't take. */
export function wrongField({ model, lastRole, wantsJson, config }: Question): string | undefined {
  const { levels, paints } = offered[model]!;
  const { thinkingLevel, thinkingBudget } = thinkingIn(config);
  const modalities = [config.responseModalities].flat();
  if (lastRole === "model") return "Please ensure that the last content has the role user.";
  if (thinkingLevel !== undefined && thinkingBudget !== undefined)
    return "You can only set only one of thinking budget and thinking level.";
  if (thinkingBudget !== undefined) return "Thinking budget is not supported for this model.";
  if (thinkingLevel !== undefined && !levels.includes(thinkingLevel))
    return `Thinking level ${thinkingLevel} is not supported for this model.`;
  if (paints && wantsJson) return "JSON mode is not enabled for this model.";
  if (!paints && modalities.includes("IMAGE"))
    return "The requested combination of response modalities (TEXT, IMAGE) is not supported by the model.";
  if (Number(config.maxOutputTokens ?? 1) > 65_536)
    return "Unable to submit request because maxOutputTokens must be in the range from 1 (inclusive) to 65537 (exclusive).";
}

/** How many tokens a model thinks before it answers. */
export function thoughtsOf({ model, config }: Question): number {
  return thoughts[thinkingIn(config).thinkingLevel ?? offered[model]?.level ?? ""] ?? 0;
}

function thinkingIn(config: Question["config"]): { thinkingLevel?: string; thinkingBudget?: number } {
  return Object(config.thinkingConfig);
}
