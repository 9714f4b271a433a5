import type { VoiceSearchFilters, VoiceSearchHit } from "../../../common/voices.ts";
import { bridge } from "../../bridge.ts";

/** Voices of the service's library that fit the description, or at least the gender, or any good ones. The description
 *  is the film-maker's own: better words for a designer bring accents along that nobody asked for. */
export async function findVoices(description: string, gender: string | undefined): Promise<VoiceSearchHit[]> {
  const described = await bridge()!
    .voiceExtractParams(description)
    .catch(() => ({}));
  const searches: VoiceSearchFilters[] = [
    { ...described, page_size: 10 },
    { gender: genderInLibrary(gender), category: "high_quality", page_size: 20 },
    { category: "high_quality", page_size: 30 },
  ];
  for (const filters of searches) {
    const found = await searchVoices(filters);
    if (found.length > 0) return found;
  }
  return [];
}

export async function searchVoices(filters: VoiceSearchFilters): Promise<VoiceSearchHit[]> {
  const answer = await bridge()!
    .voiceSearchLibrary(filters)
    .catch(() => null);
  return answer?.success ? answer.voices : [];
}

/** The library knows two. */
export function genderInLibrary(gender = ""): string | undefined {
  return ["male", "female"].includes(gender) ? gender : undefined;
}
