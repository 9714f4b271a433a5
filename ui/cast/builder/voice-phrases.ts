/** How the chips are heard. */

export { vocalEnergies as influenceVoicePhrases } from "../../../common/acting-influences.ts";

export const ethnicityVoicePhrases: Record<string, string | undefined> = {
  "East Asian": "with East Asian vocal characteristics",
  "South Asian": "with South Asian intonation",
  "Latino/Hispanic": "with Latin intonation",
  "Middle Eastern": "with Middle Eastern vocal qualities",
};

export const archetypeVoicePhrases: Record<string, string> = {
  "The Brooding Anti-hero": "measured and intense, with quiet inner power",
  "The Girl/Boy Next Door": "warm and approachable, easy-going",
  "The Wise Mentor": "calm and authoritative, patient delivery",
  "The Chaotic Energy": "energetic and unpredictable, fast-paced",
  "The Cool Loner": "detached and cool, understated",
  "The Charming Rogue": "smooth and charismatic, playful undertone",
  "The Fierce Warrior": "strong and commanding, powerful projection",
  "The Gentle Giant": "surprisingly soft despite vocal depth",
  "The Mysterious Stranger": "low and enigmatic, deliberate pauses",
  "The Class Clown": "expressive and animated, comedic timing",
  "The Ice Queen/King": "cold and precise, clipped delivery",
  "The Lovable Mess": "slightly scattered, endearing warmth",
  "The Old Soul": "wise beyond years, unhurried cadence",
  "The Wide-eyed Newcomer": "bright and curious, youthful energy",
  "The Villain You Root For": "silky and menacing, with dangerous charm",
};

/** One of them makes a new design differ from the last. */
export const redesignAdjectives = ["expressive", "distinctive", "natural", "resonant", "unique"];

export const libraryAccentPool = [
  ...["american", "british", "australian", "irish"],
  ...["canadian", "african", "french", "spanish"],
];
