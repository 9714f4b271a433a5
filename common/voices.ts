/** Voices as the casting screens and the voice service speak of them. */

/** What the shared library is searched by. */
export interface VoiceSearchFilters {
  gender?: string;
  age?: string;
  accent?: string;
  search?: string;
  category?: string;
  descriptives?: string;
  use_cases?: string;
  page_size?: number;
  page?: number;
}

/** A voice of the shared library. */
export interface VoiceSearchHit {
  voiceId: string;
  name: string;
  description?: string;
  previewUrl?: string;
  accent?: string;
  age?: string;
  gender?: string;
  descriptive?: string;
  useCase?: string;
}

/** A voice that was designed from words and can be heard, but not used before it is saved. */
export interface VoicePreview {
  generatedVoiceId: string;
  audioBase64: string;
  text: string;
  mediaType: string;
}

/** A voice chosen or made for an actor. */
export interface VoiceResult {
  voiceId: string;
  /** The voice speaking the line that all voices are compared by. */
  samplePath: string;
  name: string;
  description?: string;
}

/** What is known of an actor and can be heard. */
export interface VoiceTraits {
  age?: number;
  /** "Male", "Female" or the user's own word. */
  gender?: string;
  voiceQuality?: string;
  accent?: string;
  ethnicity?: string;
  /** Archetypes: "The Wise Mentor". */
  vibe?: string[];
  distinctiveFeatures?: string[];
  /** Names from `actingInfluences`. */
  influences?: string[];
}

/** Stands in an actor's record where nobody has put their own voice into words. */
export const undescribedVoice = "Cloned from recording";
