import type { ActorRecord, CastSave } from "../../common/cast.ts";
import type { CharacterDialogue, DialogueAudioResult, DialogueLine } from "../../common/director.ts";
import type { AuditionPlan } from "../../common/plans.ts";
import type { Result } from "../../common/result.ts";
import type { Contract, FilmContract } from "./contract.ts";

/** The actors' library, who plays what, and single steps of filming an audition. */
export interface CastContracts {
  "actor:save-cast": FilmContract<CastSave, Result>;
  "actors:load-global": Contract<void, { success: boolean; actors: ActorRecord[]; error?: string }>;
  "video:get-model": Contract<void, string>;
  "video:set-model": Contract<string, Result>;
  "video:build-prompt": Contract<AuditionPlanRequest, Result<{ prompt: AuditionPlan }>>;
  "video:parse-dialogue": Contract<{ sidesText: string }, Result<{ lines: DialogueLine[] }>>;
  "video:generate-dialogue-audio": Contract<
    { characters: CharacterDialogue[]; outputDir: string },
    DialogueAudioResult
  >;
  "video:generate-audition": Contract<
    { prompt: string; primaryHeadshotPath?: string | null; outputDir: string; useFastModel?: boolean },
    Result<{ videoPath: string; durationSeconds: number }>
  >;
  "video:replace-audio": Contract<
    { videoPath: string; audioPath: string; outputPath: string },
    Result<{ outputPath: string; durationSeconds: number }>
  >;
  "video:cleanup-temp": Contract<{ paths: string[] }, Result>;
}

export interface AuditionPlanRequest {
  actors: {
    characterName: string;
    gender?: string;
    age?: number | string;
    ethnicity?: string;
    hairColor?: string;
    hairStyle?: string;
    skinTone?: string;
    eyeColor?: string;
    build?: string;
  }[];
  dialogueLines?: Pick<DialogueLine, "characterName" | "text">[];
  directorNotes?: string;
}

/** Nothing is told yet. */
export type CastEvents = Record<never, never>;
