import type { CompositionType } from "../../common/compose/takes.ts";
import type { OrderKinds } from "../../common/orders.ts";
import type { Result } from "../../common/result.ts";
import type { Contract, FilmContract } from "./contract.ts";

/** Music, songs and sounds. */
export interface ComposeContracts {
  "compose:generate": FilmContract<ComposeGenerateRequest, Result<{ audioPath: string }>>;
  "compose:create-soundtrack": FilmContract<
    SoundtrackRequest,
    Result<{ completedCount: number } & OrderKinds["score"]["answer"]>
  >;
  "compose:sfx-generate": FilmContract<SfxGenerateRequest, Result<{ audioPath: string }>>;
  "compose:audio-isolate": Contract<AudioIsolateRequest, Result<{ outputPath: string }>>;
}

export interface ComposeEvents {
  "soundtrack:progress": SoundtrackProgressEvent;
}

export interface ComposeGenerateRequest {
  /** "sfx" makes a sound effect, all else music. */
  type: CompositionType;
  assembledPrompt: string;
  /** 10 for a sound effect and 45 for music, unless it says something else. */
  durationSeconds?: number;
  /** Music without a voice; that is so unless it says otherwise. */
  forceInstrumental?: boolean;
  /** The end of a sound effect meets its start. */
  looping?: boolean;
  /** Among the film's music unless it names another folder of the film's media. */
  outputDir?: string;
}

export interface SoundtrackRequest {
  /** Scored in this order. */
  sequences: SoundtrackSequence[];
  /** The style of the whole film. */
  globalStylePrompt: string;
  sceneContexts?: { sceneId: number; heading: string }[];
  compositionType: CompositionType;
  forceInstrumental?: boolean;
  looping?: boolean;
}

export interface SoundtrackSequence {
  id: string;
  name: string;
  /** The number of the scene that it was made for. */
  sceneId?: number;
  /** Seconds; 0 for an empty one. */
  duration: number;
}

export interface SfxGenerateRequest {
  description: string;
  durationSeconds: number;
  looping: boolean;
}

export interface AudioIsolateRequest {
  inputPath: string;
  /** "isolated" */
  outputSuffix?: string;
}

/** How a soundtrack gets on. `current` is the coming sequence in "scoring", elsewhere the number of those done. */
export type SoundtrackProgressEvent = { current: number; total: number; projectPath: string | null } & (
  | { phase: "scoring"; sequenceName: string }
  | {
      phase: "clip_ready";
      sequenceName: string;
      sequenceId: string;
      compositionType: CompositionType;
      audioPath: string;
      /** As long as the file. */
      durationSeconds: number;
    }
  | { phase: "clip_error"; sequenceName: string; sequenceId: string; error: string }
  | { phase: "done" }
);
