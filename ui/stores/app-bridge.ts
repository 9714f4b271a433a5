import type { SavedProject } from "../../bridge/contracts/project.ts";
import type { ContentMode } from "../../common/project.ts";
import type { Failure, Result } from "../../common/result.ts";
import type { ScreenplayDocument } from "../../common/screenplay/document.ts";
import type { TakeRating } from "../../common/takes.ts";
import type { AppMode } from "./project.ts";

/** Operations that one part of the window offers to the others while it is on screen. A slot is null as long as
 *  nobody offers it, so callers look first. (The main process is reached through `bridge()`.) */
export const appBridge: AppBridge = {
  isLoadingProject: false,

  saveProject: null,
  saveProjectAs: null,
  closeProject: null,
  newProject: null,
  onNewProjectRequested: null,
  reloadProject: null,

  getScreenplayJSON: null,
  takeInScript: null,
  clearEditor: null,
  loadScreenplay: null,
  onProjectChanged: null,
  openProjectDialog: null,
  openRecentProjectByPath: null,
  writeScriptLive: null,
  appendScriptLive: null,
  finishTyping: null,
  finishName: null,
  clearScript: null,
  lineUnderCursor: null,
  triggerKestrane: null,
  onKestraneDone: null,

  runDirectorPipelineForScene: null,
  onPipelineComplete: null,
  forceDirectorStylesTab: null,
  paintLocation: null,
  paintLooks: null,
  paintOpeningFrame: null,

  generateLocationForScene: null,
  generateScreenTestsForScene: null,
  generateOpeningFrameForScene: null,
  buildCostBreakdown: null,
  getScenePipelineInfo: null,
  castCharacter: null,
  applyStyle: null,
  createActorFromDescription: null,
  navigateToTab: null,
  setSceneDuration: null,
  lockScene: null,
  setDirectorNotes: null,
  rateTake: null,
  prepareProduction: null,
  assembleRoughCut: null,
  setAspectRatio: null,
};

/** Fills slots until the answer is called; by then another part may have taken one over, which stays. */
export function offerOnAppBridge(offer: Partial<AppBridgeSlots>): () => void {
  Object.assign(appBridge, offer);
  return () => {
    for (const slot of Object.keys(offer) as (keyof AppBridgeSlots)[]) {
      if (appBridge[slot] === offer[slot]) appBridge[slot] = null;
    }
  };
}

export interface AppBridge extends AppBridgeSlots {
  /** While a film is being loaded the stores are half filled: nothing may save them then. It is what the film's status
   *  says. */
  readonly isLoadingProject: boolean;
}

export type AppBridgeSlots = { [Slot in keyof Operations]: Operations[Slot] | null };

interface Operations extends ProjectOperations, ScriptOperations, DirectOperations, AdOperations {}

interface ProjectOperations {
  saveProject(): Promise<SaveAnswer>;
  saveProjectAs(): Promise<SaveAnswer>;
  closeProject(): Promise<void>;
  newProject(name: string): Promise<void>;
  /** Asks for the new film's name first. */
  onNewProjectRequested(): void;
  /** Opens the film again after its documents were changed on disk. */
  reloadProject(path: string): Promise<void>;
}

/** `skipped` while a film is being loaded. */
export type SaveAnswer = Result<SavedProject> & { skipped?: true };

interface ScriptOperations {
  /** The script as it stands on the page. The stores are brought in step with it first, so whoever saves asks for
   *  it before reading anything else. */
  getScreenplayJSON(): ScreenplayDocument | null;
  /** Brings the film's scenes, places and people in step with the page, also with the heading under the cursor. */
  takeInScript(): void;
  /** Leaves one empty line on the page: another film comes. */
  clearEditor(): void;
  loadScreenplay(screenplay: ScreenplayDocument): void;
  onProjectChanged(): void;
  openProjectDialog(): void;
  openRecentProjectByPath(path: string): void;
  /** Shows the text so far as the whole script. */
  writeScriptLive(text: string, isFinal: boolean): void;
  /** Shows the text so far at the end of the script. */
  appendScriptLive(text: string, isFinal: boolean): void;
  /** Puts the lines that the studio is still typing on the page at once. */
  finishTyping(): void;
  /** Gives the role whose sheet is open the name that stands there. */
  finishName(): void;
  clearScript(): void;
  /** Where the line begins that is being written. */
  lineUnderCursor(): number | null;
  triggerKestrane(): void;
  onKestraneDone(): void;
}

type PaintedPicture = { success: true; path: string } | Failure;

interface DirectOperations {
  /** The scene goes by the number that people see and say. */
  runDirectorPipelineForScene(shownNumber: number): void;
  /** Called once, by the next render that ends. */
  onPipelineComplete(outcome: { success: boolean; videoPath?: string; error?: string }): void;
  forceDirectorStylesTab(): void;
  /** As the scene's card has its pictures painted. All take the scene's own number. */
  paintLocation(sceneNumber: number): Promise<PaintedPicture>;
  paintLooks(sceneNumber: number): Promise<{ success: boolean; count: number; error?: string }>;
  paintOpeningFrame(sceneNumber: number): Promise<PaintedPicture>;
}

/** What the Assistant Director can do in the studio. Scenes go by the number that people see and say, their place in
 *  the script. */
export interface AdOperations {
  generateLocationForScene(shownNumber: number): Outcome<{ imagePath: string }>;
  generateScreenTestsForScene(shownNumber: number): Outcome<{ count: number }>;
  generateOpeningFrameForScene(shownNumber: number): Outcome<{ path: string; frameIndex: number }>;
  buildCostBreakdown(): string;
  getScenePipelineInfo(
    shownNumber: number,
  ): { estimatedCost: number; segmentCount: number; sceneHeading: string } | null;
  castCharacter(role: { characterName: string; description: string }): Outcome<CastActor & { noMatch: true }>;
  applyStyle(style: {
    contentMode?: ContentMode;
    lookStyle?: string;
    lookStyleCustom?: string;
    animationStyleId?: string;
    directingStyle?: string;
  }): Outcome<{ label: string }>;
  createActorFromDescription(actor: { description: string; castAs?: string }): Outcome<CastActor>;
  navigateToTab(tab: AppMode): Outcome;
  setSceneDuration(shownNumber: number, seconds: number): Outcome;
  lockScene(shownNumber: number): Outcome;
  setDirectorNotes(shownNumber: number, notes: string): Outcome;
  rateTake(shownNumber: number, takeNumber: number, rating: TakeRating): Outcome;
  prepareProduction(): Outcome<{ count: number }>;
  assembleRoughCut(): Outcome<{ sceneCount: number; totalDuration: number }>;
  setAspectRatio(aspectRatio: string): Outcome;
}

interface CastActor {
  actorName: string;
  actorId: string;
}

type Outcome<Fields extends object = object> = Promise<
  { success: boolean; error?: string } & Partial<Fields>
>;
