import type { VoiceResult, VoiceSearchHit, VoiceTraits } from "../../../common/voices.ts";
import type { Studio } from "../../studio.ts";
import { buildVoiceDesignDescription } from "./voice-description.ts";
import { VoiceError } from "./voice-service.ts";
import {
  designVoicePreviews,
  saveDesignedVoice,
  saveVoiceReferenceSample,
  searchSharedVoices,
} from "./voices.ts";

/** Finds a library voice that fits an actor, or has one designed where the library offers too little choice. */
export async function matchVoiceFromChips(
  studio: Studio,
  traits: VoiceTraits,
  voiceFolder: string,
): Promise<VoiceResult> {
  const description = buildVoiceDesignDescription(traits);
  const hits = await searchSharedVoices(studio, {
    gender: libraryGenders.get(traits.gender),
    age: ageFilter(traits.age),
    search: description.slice(0, 100),
    category: "high_quality",
    page_size: 10,
  });
  if (hits.length >= 3) return takeLibraryVoice(studio, hits[0]!, voiceFolder);

  const [preview] = await designVoicePreviews(studio, description);
  if (!preview) throw new VoiceError("NO_VOICE_FOUND", "Could not find or create a matching voice.");
  const name = `Actor_${studio.clock.now()}`;
  return saveDesignedVoice(studio, name, description, preview.generatedVoiceId, voiceFolder);
}

/** Any library voice of that gender and age, so that ten actors do not sound like one. */
export async function pickRandomVoice(
  studio: Studio,
  gender: string | undefined,
  age: number | undefined,
  voiceFolder: string,
): Promise<VoiceResult> {
  const wanted = {
    gender: libraryGenders.get(gender) ?? (gender === "male" || gender === "female" ? gender : undefined),
    age: ageFilter(age),
    category: "high_quality",
  };
  let hits = await searchSharedVoices(studio, {
    ...wanted,
    accent: oneOf(accents),
    search: oneOf(qualities),
    page_size: 20,
  });
  if (hits.length === 0) hits = await searchSharedVoices(studio, { ...wanted, page_size: 50 });
  if (hits.length === 0) {
    throw new VoiceError(
      "NO_VOICE_FOUND",
      "No voices found. Check your ElevenLabs API key and account status.",
    );
  }
  return takeLibraryVoice(studio, oneOf(hits), voiceFolder);
}

async function takeLibraryVoice(
  studio: Studio,
  { voiceId, name, description }: VoiceSearchHit,
  voiceFolder: string,
): Promise<VoiceResult> {
  const samplePath = await saveVoiceReferenceSample(studio, voiceId, voiceFolder);
  return { voiceId, samplePath, name, description };
}

/** Any other gender is searched for without one. */
const libraryGenders = new Map<string | undefined, string>([
  ["Male", "male"],
  ["Female", "female"],
]);

function ageFilter(age: number | undefined): string {
  if (age == null || !(age < 50)) return "old";
  return age < 30 ? "young" : "middle_aged";
}

const accents = [
  ...["american", "british", "australian", "irish", "indian"],
  ...["african", "french", "german", "spanish", "japanese"],
];
const qualities = ["deep", "smooth", "raspy", "warm", "clear", "rich", "bright"];

function oneOf<Item>(items: Item[]): Item {
  return items[Math.floor(Math.random() * items.length)]!;
}
