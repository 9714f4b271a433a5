import type { SceneContinuityRecord } from "../continuity.ts";
import type { LongFormPlan } from "../plans.ts";
import type { TakeMetadata } from "../takes.ts";
import type { CoverageTake } from "./request.ts";

/** What the main process tells of a run, and what comes of it. */

/** Whose run it is. The window may show another film by now, or have been reloaded. */
export interface RunAddress {
  /** Null for a film that was never saved. */
  projectPath: string | null;
  sceneNumber?: number;
}

export type DirectorPhase = "planning" | "preparing" | "shooting" | "finalizing" | "done" | "error";

/** For whoever wants to know where things stand. */
export interface DirectorPipelineState extends Partial<RunAddress> {
  /** Also between the takes of a coverage. */
  isRunning: boolean;
  /** The last one told; empty before the first run. */
  phase: DirectorPhase | "";
  sceneHeading?: string;
  segment?: number;
  totalSegments?: number;
  /** The last outcome, kept until the window has recorded it or the next run begins. */
  pendingResult?: DirectorResult;
}

/** A step of the run, or a warning, which is no step. */
export type DirectorProgressEvent = RunAddress &
  (
    | { phase: DirectorPhase; segment?: number; totalSegments?: number }
    | { phase: "warning"; message: string }
  );

/** All that is known of a take before it is filmed. */
export interface TakeOrder {
  /** What its record will say of how it was ordered. */
  ordered: Partial<TakeMetadata>;
  /** The queue is filmed along, and is empty afterwards. */
  isChain?: boolean;
  /** When the earlier take was chosen that it is to look like. It uses up that choice, and no later one. */
  referenceSetAt?: string;
  /** Its place among the takes of a coverage. */
  coverage?: CoverageProgressEvent;
  /** The model, for the price of clips that come late. */
  filmedOn?: string;
}

/** What a run ends with. */
export type DirectorResult = FinishedTake | FailedTake;

export interface FinishedTake extends TakeFacts {
  success: true;
  videoPath: string;
  /** Seconds. */
  durationSeconds: number;
}

export interface FailedTake extends TakeFacts {
  success: false;
  error: string;
  /** What was filmed before it failed. It is paid for, and becomes a take as well. */
  videoPath?: string;
  durationSeconds?: number;
}

/** What an engine does not tell is absent. */
interface TakeFacts extends RunAddress {
  /** Of a coverage: "Master" or "Single — <actor>". */
  takeLabel?: string;
  isCoverageRun?: boolean;
  isLastCoverageTake?: boolean;
  isPickupShot?: boolean;
  pickupPrompt?: string;
  segmentCount?: number;
  maxChunks?: number;
  isLongForm?: boolean;
  /** The voice service speaks, not the engine. */
  usedElevenLabsAudio?: boolean;
  /** As people call it: "Kling O3 Pro". */
  videoModel?: string;
  /** US dollars. */
  cost?: number;
  segmentDescriptions?: string[];
  perShotPrompts?: string[];
  referenceImagePaths?: string[];
  openingFramePath?: string;
  plan?: LongFormPlan;
  warnings?: string[];
}

/** A finished scene is announced. */
export interface TakeReadyEvent extends RunAddress {
  sceneNumber: number;
  sceneHeading?: string;
}

/** The opening frame that a take began with now belongs to the scene. */
export interface OpeningFrameSavedEvent extends RunAddress {
  sceneKey: string;
  anchorPath: string;
}

/** A take has found out something about its scene, which is on disk already. */
export interface SceneLearnedEvent extends RunAddress {
  sceneKey: string;
  scene: SceneContinuityRecord;
}

/** Comes before each take of a coverage. */
export interface CoverageProgressEvent extends RunAddress {
  currentTake: CoverageTake;
  /** From 0. */
  currentIndex: number;
  totalTakes: number;
  takeLabel: string;
  actor1Name: string;
  actor2Name: string;
}

export interface CoverageCompleteEvent extends RunAddress {
  actor1Name: string;
  actor2Name: string;
}
