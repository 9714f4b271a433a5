import { headshotPrompt, likenessGuard } from "../../../common/cast/headshot-prompt.ts";
import * as words from "../vocabulary.ts";
import { archetypeVoicePhrases, ethnicityVoicePhrases, influenceVoicePhrases } from "./voice-phrases.ts";

export type GenderChoice = "male" | "female" | "non-binary" | "androgynous" | "surprise";

/** What the film-maker puts together. */
export interface Ingredients {
  name: string;
  age: number;
  gender: GenderChoice | null;
  ethnicity: string | null;
  /** In the order in which they were placed. */
  chips: string[];
}

/** The ingredients as they were when "Generate Actor" was pressed: everything after that goes by it. */
export interface BuilderProfile {
  name: string;
  age: number;
  resolvedGender: string;
  ethnicity: string;
  buildChip?: string;
  heightChip?: string;
  accentChip?: string;
  qualChip?: string;
  hairChip?: string;
  influences: string[];
  training: string[];
  vibes: string[];
  features: string[];
  allChips: string[];
  /** How much the chips say, in percent. */
  score: number;
}

export function profileOf({ name, age, gender, ethnicity, chips }: Ingredients): BuilderProfile {
  const first = (vocabulary: string[]) => chips.find((chip) => vocabulary.includes(chip));
  const all = (vocabulary: string[]) => chips.filter((chip) => vocabulary.includes(chip));
  return {
    name: name.trim() || "AI Actor",
    age,
    resolvedGender: gender === "surprise" ? oneOf(["male", "female", "non-binary"]) : (gender ?? ""),
    ethnicity: ethnicity ?? "",
    buildChip: first(words.bodyBuilds),
    heightChip: first(words.heightOptions),
    accentChip: first(words.accentOptions),
    qualChip: first(words.voiceQualities),
    hairChip: first(words.hairFeatures),
    influences: all(words.allActingInfluences),
    training: all(words.actingMethods),
    vibes: all(words.archetypes),
    features: all(words.allDistinguishingFeatures),
    allChips: chips,
    score: Math.min(97, 65 + 2 * chips.length),
  };
}

/** Only what can be seen on a face: no trademark, and of the hair the first chip. */
export function buildHeadshotPromptFromChips(profile: BuilderProfile): string {
  const { resolvedGender, age, ethnicity, buildChip, hairChip, features, vibes, influences } = profile;
  const { Face, "Scars & Marks": scars } = words.distinguishingFeatures;
  const seen = features.filter((chip) => Face.includes(chip) || scars.includes(chip));
  return [
    headshotPrompt({ gender: resolvedGender, age, ethnicity, build: buildChip }),
    hairChip && `${hairChip}.`,
    seen.length > 0 && `Distinctive features: ${seen.join(", ")}.`,
    ...vibes.map((vibe) => words.archetypeExpressions[vibe]),
    influences.length > 0 && likenessGuard(influences),
  ]
    .filter(Boolean)
    .join(" ");
}

/** For the further views of the face. */
export function physicalTraits(profile: BuilderProfile): string {
  const { resolvedGender, age, ethnicity, hairChip, buildChip } = profile;
  return [resolvedGender, `${age} years old`, ethnicity, hairChip, buildChip].filter(Boolean).join(", ");
}

/** The voice service is used to this text, full stops included. */
export function builderVoiceDescription(profile: BuilderProfile): string {
  const { age, resolvedGender, qualChip, accentChip, ethnicity, vibes, influences } = profile;
  const band = age < 25 ? "young adult" : age < 50 ? "middle-aged" : "older";
  const energies = influences.flatMap((influence) => influenceVoicePhrases.get(influence) ?? []);
  return [
    `A ${band} ${resolvedGender} voice`,
    qualChip && `that is ${qualChip.toLowerCase()}`,
    accentChip ? `with a ${accentChip} accent` : ethnicityVoicePhrases[ethnicity],
    vibes.map((vibe) => archetypeVoicePhrases[vibe]).join(", "),
    energies.length > 0 && `Vocal energy: ${energies.join(", ")}`,
  ]
    .filter(Boolean)
    .join(". ")
    .replaceAll("..", ".");
}

export function oneOf<Item>(items: readonly Item[]): Item {
  return items[Math.floor(Math.random() * items.length)]!;
}
