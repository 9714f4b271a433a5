import { vocalEnergies } from "../../../common/acting-influences.ts";
import type { VoiceTraits } from "../../../common/voices.ts";

/** An actor's traits as the words that a voice is designed from. */
export function buildVoiceDesignDescription(traits: VoiceTraits): string {
  const { age, gender, voiceQuality, accent, ethnicity, vibe, distinctiveFeatures, influences } = traits;
  const energies = phrasesOf(influences, vocalEnergies);
  const vibes = phrasesOf(vibe, vibePhrases).join(". ");
  return [
    age && gender && `A ${ageBand(age)} ${gender} voice`,
    voiceQuality && (qualityPhrases.get(voiceQuality) ?? `that sounds ${voiceQuality.toLowerCase()}`),
    accent ? `with a ${accent} accent` : ethnicityPhrases.get(ethnicity ?? ""),
    vibes && `. ${vibes}`,
    phrasesOf(distinctiveFeatures, featurePhrases).join(", "),
    energies.length > 0 && `Vocal energy inspired by: ${energies.join(", ")}`,
  ]
    .filter(Boolean)
    .join(". ")
    .replaceAll("..", ".")
    .trim();
}

function phrasesOf(names: string[] = [], phrases: ReadonlyMap<string, string>): string[] {
  return names.flatMap((name) => phrases.get(name) ?? []);
}

function ageBand(age: number): string {
  if (age < 18) return "young";
  if (age < 30) return "young adult";
  return age < 50 ? "middle-aged" : "older";
}

const qualityPhrases = new Map([
  ["Deep", "with a deep, resonant tone"],
  ["Raspy", "with a raspy, textured quality"],
  ["Smooth", "that is smooth and polished"],
  ["Nasal", "with a slightly nasal quality"],
  ["Breathy", "with a breathy, intimate quality"],
  ["Booming", "that is loud and booming"],
  ["Soft-spoken", "that is soft and gentle"],
  ["Gravelly", "with a rough, gravelly texture"],
  ["Musical", "with a melodic, musical quality"],
  ["Sharp", "that is sharp and precise"],
]);

const ethnicityPhrases = new Map([
  ["East Asian", ", with East Asian vocal characteristics"],
  ["South Asian", ", with South Asian intonation"],
  ["Latino/Hispanic", ", with Latin intonation"],
  ["Middle Eastern", ", with Middle Eastern vocal qualities"],
]);

const vibePhrases = new Map([
  ["The Brooding Anti-hero", "Measured and intense, with a quiet power"],
  ["The Girl/Boy Next Door", "Warm and approachable, easy-going"],
  ["The Wise Mentor", "Calm and authoritative, patient delivery"],
  ["The Chaotic Energy", "Energetic and unpredictable, fast-paced"],
  ["The Cool Loner", "Detached and cool, almost bored"],
  ["The Charming Rogue", "Smooth and charismatic, playful undertone"],
  ["The Fierce Warrior", "Strong and commanding, powerful projection"],
  ["The Gentle Giant", "Surprisingly soft and kind, despite depth"],
  ["The Mysterious Stranger", "Low and enigmatic, deliberate pauses"],
  ["The Class Clown", "Expressive and animated, comedic timing"],
  ["The Ice Queen/King", "Cold and precise, clipped delivery"],
  ["The Lovable Mess", "Slightly scattered, endearing warmth"],
  ["The Old Soul", "Wise beyond years, unhurried cadence"],
  ["The Wide-eyed Newcomer", "Bright and curious, youthful energy"],
  ["The Villain You Root For", "Silky and menacing, with charm"],
]);

/** The features that can be heard. */
const featurePhrases = new Map([
  ["Nervous laugh", "with an occasional nervous laugh"],
  ["Deadpan expression", "with deadpan delivery"],
  ["Intense stare", "with intense, focused delivery"],
  ["Huge smile", "with warmth and a smile in the voice"],
  ["Smirk", "with a hint of smugness"],
  ["Wry grin", "with dry wit in the delivery"],
]);
