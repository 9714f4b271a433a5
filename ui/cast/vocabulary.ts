/*
 * Holds the word lists that actors are described with, and gives each chip its colour from its
 * text alone. The lists come first, some of them derived from richer tables: influences from
 * shared data, features from their groups, archetypes from the keys of their expressions. When the
 * module loads, they are all poured into one map from text to colour, which chipColor then looks
 * up. A new list gets a colour only once it is added to that map.
 */
import { actingInfluences } from "../../common/acting-influences.ts";

/** The words that an actor is built from. No text stands in two lists, so a chip's kind follows from its text. */

export const allActingInfluences = actingInfluences.flatMap(({ influences }) =>
  influences.map(({ name }) => name),
);

export const actingMethods = [
  "Living the Part",
  "Repetition & Response",
  "Emotional Memory Method",
  "Bold Imagination",
  "Personal Substitution",
  "Inner Gesture",
  "Practical Aesthetics",
  "Theater Games",
  "Mask & Movement",
  "Improv/UCB",
  "Self-taught/Street",
  "Classical Theater",
];

/**
 * The inner arrays only break the list into rows; spreading them gives one flat list of ten.
 */
export const bodyBuilds = [
  ...["Slim", "Lean", "Athletic", "Average", "Muscular"],
  ...["Heavyset", "Stocky", "Lanky", "Curvy", "Petite"],
];

/**
 * "Average Height" is spelled out because "Average" is already a body build, and the two would
 * otherwise be the same chip.
 */
export const heightOptions = ["Very Short", "Short", "Average Height", "Tall", "Very Tall"];

export const accentOptions = [
  ...["American Neutral", "Southern US", "New York", "Boston", "British RP", "Cockney", "Irish", "Scottish"],
  ...["Australian", "South African", "French", "German", "Russian", "Japanese", "Indian", "Nigerian"],
  ...["Brazilian", "Caribbean", "Midwest US", "Valley Girl", "Texas Drawl"],
];

export const voiceQualities = [
  ...["Deep", "Raspy", "Smooth", "Nasal", "Breathy"],
  ...["Booming", "Soft-spoken", "Gravelly", "Musical", "Sharp"],
];

/**
 * The keys group the features under headings, and the groups hold 13, 10, 11 and 16 words. Words
 * must differ across groups too, since the groups are flattened into one list below.
 */
export const distinguishingFeatures = {
  Face: [
    ...["Raised eyebrow", "Dimples", "Gap teeth", "Strong jawline", "High cheekbones", "Freckles"],
    ...["Beauty mark", "Cleft chin", "Crooked nose", "Full lips", "Hooded eyes", "Wide-set eyes", "Monolid"],
  ],
  Trademarks: [
    ...["Huge smile", "Intense stare", "Nervous laugh", "Smirk", "Head tilt"],
    ...["Slow blink", "Wry grin", "Deadpan", "Expressive eyebrows", "Squint"],
  ],
  "Scars & Marks": [
    ...["Facial scar", "Eyebrow scar", "Lip scar", "Neck tattoo", "Arm sleeve tattoo", "Hand tattoos"],
    ...["Face tattoo", "Birthmark", "Pierced ears", "Pierced nose", "Pierced eyebrow"],
  ],
  Hair: [
    ...["Bald", "Buzz cut", "Short cropped", "Medium wavy", "Long straight", "Long curly", "Afro", "Braids"],
    ...["Dreadlocks", "Mohawk", "Undercut", "Slicked back", "Messy/tousled", "Silver/grey", "Dyed colorful"],
    "Receding",
  ],
};

export const allDistinguishingFeatures = Object.values(distinguishingFeatures).flat();
/**
 * The same array as the group above, not a copy, so a change to one would show in the other.
 */
export const hairFeatures = distinguishingFeatures.Hair;

/** What each archetype's face shows on a headshot. */
export const archetypeExpressions: Record<string, string> = {
  "The Brooding Anti-hero": "Intense, slightly furrowed brow, serious expression with depth in the eyes.",
  "The Girl/Boy Next Door": "Warm, approachable smile, friendly and inviting expression.",
  "The Wise Mentor": "Calm, knowing eyes, gentle confident expression.",
  "The Chaotic Energy": "Bright eyes, slightly wild expression, hint of mischief.",
  "The Cool Loner": "Neutral expression, confident detachment, slightly narrowed eyes.",
  "The Charming Rogue": "Slight smirk, playful confidence, one eyebrow slightly raised.",
  "The Fierce Warrior": "Strong jaw set, determined eyes, powerful presence.",
  "The Gentle Giant": "Soft warm eyes, kind expression despite strong features.",
  "The Mysterious Stranger": "Enigmatic half-smile, piercing gaze, alluring.",
  "The Class Clown": "Big genuine grin, crinkled eyes, radiating joy.",
  "The Ice Queen/King": "Cool composed expression, perfectly symmetrical, regal bearing.",
  "The Lovable Mess": "Slightly disheveled, warm lopsided smile, endearing.",
  "The Old Soul": "Wise eyes, contemplative expression, serene.",
  "The Wide-eyed Newcomer": "Bright wide eyes, open expression, slight wonder.",
  "The Villain You Root For": "Magnetic gaze, subtle menace behind a charming exterior.",
};

/**
 * Follows the order in which the expressions are written. An archetype added to that table is a
 * chip at once, and its name has to differ from every other chip.
 */
export const archetypes = Object.keys(archetypeExpressions);

/**
 * Neither these nor the age labels are put into the colour map, so chipColor("Mixed") gives grey.
 */
export const ethnicityOptions = [
  ...["East Asian", "South Asian", "Black", "White", "Latino/Hispanic", "Middle Eastern"],
  ...["Southeast Asian", "Pacific Islander", "Indigenous", "Mixed", "Other"],
];

export const agePresets = [
  { label: "Child", value: 8 },
  { label: "Teen", value: 15 },
  { label: "Young Adult", value: 22 },
  { label: "Adult", value: 30 },
  { label: "Middle Aged", value: 43 },
  { label: "Mature", value: 58 },
  { label: "Senior", value: 70 },
];

/**
 * A Map keeps the last value for a repeated key, so a word in two lists would quietly take the
 * later list's colour. Builds and heights share one colour, as do accents and voice qualities.
 */
const colours = new Map<string, string>([
  ...coloured(allActingInfluences, "#818CF8"),
  ...coloured(actingMethods, "#34D399"),
  ...coloured([...bodyBuilds, ...heightOptions], "#F59E0B"),
  ...coloured([...accentOptions, ...voiceQualities], "#60A5FA"),
  ...coloured(allDistinguishingFeatures, "#F472B6"),
  ...coloured(archetypes, "#A78BFA"),
]);

/** Each kind of chip has its colour; words from elsewhere are grey. */
export function chipColor(chip: string): string {
  // The text has to match exactly: "Bald" is found, "bald" falls back to grey.
  return colours.get(chip) ?? "#94A3B8";
}

/**
 * A function declaration is hoisted, which lets the map above call it while the module loads; as a
 * const arrow function it would throw there.
 */
function coloured(chips: string[], colour: string): [string, string][] {
  return chips.map((chip) => [chip, colour]);
}
