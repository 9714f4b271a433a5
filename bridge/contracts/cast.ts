import type { Appearance } from "../../common/cast/appearance.ts";
import type {
  ActorCreationProgressEvent,
  NewPortraitsRequest,
  PortraitKind,
  RealPersonRequest,
  SittingPerson,
} from "../../common/cast/real-person.ts";
import type { ActorRecord, CastingCharacter, CastSave, ReferenceImage } from "../../common/cast.ts";
import type { CharacterDialogue, DialogueAudioResult, DialogueLine } from "../../common/direct/dialogue.ts";
import type { OrderKinds } from "../../common/orders.ts";
import type { AuditionPlan } from "../../common/plans.ts";
import type { Result } from "../../common/result.ts";
import type {
  VoicePreview,
  VoiceResult,
  VoiceSearchFilters,
  VoiceSearchHit,
  VoiceTraits,
} from "../../common/voices.ts";
import type { Contract, FilmContract } from "./contract.ts";

export interface CastContracts
  extends LibraryContracts,
    FaceContracts,
    VoiceContracts,
    UnfinishedContracts,
    AuditionContracts,
    AuditionStepContracts {}

/** The actors' library and who plays what. */
interface LibraryContracts {
  "actor:save-cast": FilmContract<CastSave, Result>;
  "actors:load-global": Contract<void, { success: boolean; actors: ActorRecord[]; error?: string }>;
  "actor:export-zip": Contract<{ actor: ActorRecord<string | Date> }, Result<{ filePath: string }>>;
  /** The window gives the actor a place in its library. */
  "actor:import-zip": Contract<void, Result<{ actor: ActorRecord }>>;
}

/** Whole people and their pictures. `actorId` only names the folder: a screen that makes an actor takes an id when it
 *  opens, and the stored actor gets its own. */
interface FaceContracts {
  "actor:generate-random": Contract<void, Result<{ character: CastingCharacter }>>;
  "actor:create-from-description": Contract<
    { description: string; actorId: string },
    Result<{ character: CastingCharacter; imagePath: string }>
  >;
  /** Up to three headshots of one person. */
  "actor:create-variations-from-description": FilmContract<
    { description: string; actorId: string },
    Result<{ character: CastingCharacter; imagePaths: string[] }>
  >;
  "actor:create-real-person": FilmContract<RealPersonRequest, Result<{ actor: ActorRecord }>>;
  /** `images` holds those that were made now. */
  "actor:rerender-images": FilmContract<
    NewPortraitsRequest,
    Result<{ images: Partial<Record<PortraitKind, string>> }>
  >;
  "production:generate-character": FilmContract<
    { prompt: string; actorId: string; aspectRatio?: string },
    Result<{ imagePath: string }>
  >;
  "image:enhance-prompt": Contract<{ rawPrompt: string }, EnhancedPrompt>;
  "image:generate-headshot": FilmContract<
    { prompt: string; actorId: string; person?: SittingPerson },
    Result<{ imagePath: string }>
  >;
  /** The headshot's copy comes first. Views that could not be made are missing. */
  "image:generate-reference-pack": FilmContract<
    { headshotPath: string; actorDescription?: string; actorId: string },
    Result<{ images: ReferenceImage[] }>
  >;
  "image:regenerate-reference": FilmContract<
    { type: string; headshotPath: string; actorDescription?: string; actorId: string },
    Result<{ imagePath: string }>
  >;
  /** Newest first. */
  "image:list-headshots": Contract<{ actorId?: string | null }, { paths: string[] }>;
  "image:test-connection": Contract<void, { ok: boolean; model: string; error?: string }>;
}

/** `actorId` names the folder of the voice's sample. Without one every request gets a new folder. */
interface VoiceContracts {
  "voice:test-connection": Contract<void, { ok: boolean; voiceCount: number; error?: string }>;
  "voice:list": Contract<void, Result<{ voices: Record<string, unknown>[] }>>;
  "voice:search-library": Contract<VoiceSearchFilters, Result<{ voices: VoiceSearchHit[] }>>;
  "voice:extract-params": Contract<string, VoiceSearchFilters>;
  "voice:enhance-prompt": Contract<{ rawPrompt: string }, EnhancedPrompt>;
  "voice:design-from-text": FilmContract<{ description: string }, Result<{ previews: VoicePreview[] }>>;
  "voice:save-designed": FilmContract<
    { name: string; description: string; generatedVoiceId: string; actorId?: string },
    Result<VoiceResult>
  >;
  "voice:generate-reference": Contract<{ voiceId: string; actorId?: string }, Result<{ samplePath: string }>>;
  /** A recording that was kept is answered also when no voice could be made of it. */
  "voice:clone-from-recording": FilmContract<
    { name: string; description: string; audioBuffer: Uint8Array; actorId?: string; saveOnly?: boolean },
    Result<Partial<VoiceResult>> & { savedSamplePath?: string | null }
  >;
  "voice:clone-from-file": FilmContract<
    { name: string; description: string; filePath: string; actorId?: string },
    Result<VoiceResult>
  >;
  "voice:delete": Contract<{ voiceId: string }, Result>;
  "voice:clone-for-render": Contract<
    { name: string; description: string; samplePath: string },
    Result<{ voiceId: string }>
  >;
  "voice:pick-audio-file": Contract<void, Result<{ filePath: string; fileSize: number }>>;
  "voice:match-from-chips": Contract<{ actorState: VoiceTraits; actorId?: string }, Result<VoiceResult>>;
  "voice:random": Contract<{ gender?: string; age?: number; actorId?: string }, Result<VoiceResult>>;
  "voice:text-to-speech": Contract<
    { text: string; voiceId: string; actorId?: string; filename?: string },
    Result<{ audioPath: string }>
  >;
  "voice:play-reference": Contract<
    { samplePath: string },
    Result<{ audioBase64: string; mediaType: string }>
  >;
  /** Durations are in seconds. */
  "voice:generate-sfx": Contract<
    { text: string; duration: number; outputPath?: string },
    Result<{ audioPath: string }>
  >;
  "voice:generate-music": Contract<
    { prompt: string; duration: number; outputPath?: string },
    Result<{ audioPath: string }>
  >;
}

/** What was recorded for actors who aren't stored yet, by the names that the window gave. */
interface UnfinishedContracts {
  "unfinished:keep-recording": Contract<
    { name: string; recording: Uint8Array },
    Result<{ filePath: string }>
  >;
  "unfinished:forget": Contract<{ names: string[] }, Result>;
}

/** `enhanced` is the raw prompt where nothing better came. */
export interface EnhancedPrompt {
  success: boolean;
  enhanced: string;
  error?: string;
}

interface AuditionContracts {
  /** Films the cast of a scene in a bare rehearsal room. It takes minutes. */
  "video:run-audition-pipeline": FilmContract<AuditionRequest, AuditionResult>;
}

/** Single steps of filming an audition. */
interface AuditionStepContracts {
  "video:get-model": Contract<void, string>;
  "video:set-model": Contract<string, Result>;
  "video:build-prompt": Contract<AuditionPlanRequest, Result<{ prompt: AuditionPlan }>>;
  "video:parse-dialogue": Contract<{ sidesText: string }, Result<{ lines: DialogueLine[] }>>;
  "video:generate-dialogue-audio": Contract<
    { characters: CharacterDialogue[]; outputDir: string },
    DialogueAudioResult
  >;
  "video:generate-audition": Contract<
    { prompt: string; primaryHeadshotPath?: string | null; outputDir: string },
    Result<{ videoPath: string; durationSeconds: number }>
  >;
  "video:replace-audio": Contract<
    { videoPath: string; audioPath: string; outputPath: string },
    Result<{ outputPath: string; durationSeconds: number }>
  >;
  "video:cleanup-temp": Contract<{ paths: string[] }, Result>;
}

export interface AuditionPlanRequest {
  actors: (Appearance & {
    characterName: string;
    age?: number | string;
    actorDescription?: string;
    voiceDescription?: string;
  })[];
  dialogueLines?: Pick<DialogueLine, "characterName" | "text">[];
  directorNotes?: string;
}

export interface AuditionRequest {
  sceneNumber?: number;
  sceneHeading: string;
  /** The scene's text as its actors get it. */
  sceneSides: string;
  /** Without them the sides are read. */
  dialogueLines?: DialogueLine[];
  /** One for each cast role. */
  actors: AuditionActor[];
  directorNotes?: string;
  locationContext?: string;
  /** The film's own, from the catalogue of video models. */
  videoModel: string;
}

export type AuditionActor = AuditionPlanRequest["actors"][number] & {
  actorId?: string;
  actorName: string;
  distinguishingFeatures: string;
  actorDescription: string;
  influences: string;
  voiceDescription: string;
  roleDescription: string;
  voiceId: string | null;
  headshotPath: string | null;
};

export type AuditionResult = Result<OrderKinds["audition"]["answer"]>;

/** Goes to every window. A failure isn't told here. */
export interface AuditionProgressEvent {
  /** From 0 to 4. */
  step: number;
  label: string;
  status: "active" | "done";
}

export interface CastEvents {
  "audition:progress": AuditionProgressEvent;
  /** Told to the window that asked for a real person or for new portraits. */
  "actor:creation-progress": ActorCreationProgressEvent;
}
