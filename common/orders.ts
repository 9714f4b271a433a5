import type { ActorAuditionRecord, AuditionRecord, CastingCharacter, ReferenceImage } from "./cast.ts";
import type { MusicTakeRecord, SfxTakeRecord } from "./compose/takes.ts";
import type { PhaseMessageEvent } from "./create/render-progress.ts";
import type { PaintedStoryboard, StoryboardProgress } from "./direct/painted-storyboard.ts";
import type { FacesInScene, PictureSlot } from "./direct/picture-slot.ts";
import type { DirectorProgressEvent, FinishedTake, RunAddress, TakeOrder } from "./direct/run.ts";
import type { EffectQueueItem } from "./edit/effect-queue.ts";
import type { WorldBuilderRecord } from "./project.ts";
import type { Failure } from "./result.ts";
import type { TakeRecord } from "./takes.ts";
import type { VoicePreview, VoiceResult } from "./voices.ts";

/** Each kind of thing that a film-maker orders: what has to be known to take it in, and what is made. */
export interface OrderKinds extends ActorKinds {
  audition: {
    about: Pick<AuditionRecord, "sceneNumber" | "roleAssignments" | "prompt">;
    answer: {
      videoPath: string;
      durationSeconds: number;
      /** What each actor's own list of auditions gets. */
      actorUpdates: { actorId: string; record: ActorAuditionRecord }[];
    };
    progress: { step: number; status: "active" | "done" };
  };
  /** Of a scene. */
  picture: {
    /** The place that waits for it, if any does, and the picture that was there when it was ordered. */
    about: { slot?: PictureSlot; instead?: string | null };
    /** Each painter has a word of its own for it. */
    answer: { path?: string; imagePath?: string; bodyShot?: string };
    progress: undefined;
  };
  /** With which the next pickup shot begins. */
  frame: { about: object; answer: { path: string }; progress: never };
  /** A batch of the CREATE tab. */
  render: {
    about: { model: string; imageCount: number };
    answer: { images: string[]; generatedPrompt?: string };
    progress: PhaseMessageEvent;
  };
  /** A clip that is filmed again. */
  restyle: {
    about: {
      /** Unknown where an older studio has ordered it. */
      clip?: EffectQueueItem;
      presetId: string | null;
      custom: string;
      /** Its place among the clips that were ordered with it, and how many these are. */
      at: number;
      of: number;
    };
    answer: { videoPath: string };
    progress: undefined;
  };
  /** The film's own. Late from the moment when its training has a number: that takes an hour or more. */
  world: {
    /** Unknown where another computer has ordered it. */
    about: { world?: WorldBuilderRecord };
    answer: { requestId: string; loraUrl: string; trainedAt: string };
    progress: undefined;
  };
  /** Another face in a take. */
  swap: {
    about: {
      /** Unknown where an older studio has ordered it. */
      take?: TakeRecord;
      /** The scene that was on view. */
      shownIn?: number;
    };
    answer: { videoPath: string };
    progress: { phase: string; message: string };
  };
  take: {
    about: TakeOrder;
    /** One, unless the studio has lost sight of it: then each clip that came late is one. */
    answer: { takes: Omit<FinishedTake, keyof RunAddress>[] };
    progress: DirectorProgressEvent;
  };
  storyboard: {
    about: { sceneNumber: number; direction: string; faces?: FacesInScene };
    answer: PaintedStoryboard;
    progress: StoryboardProgress;
  };
  music: MadeSound<MusicTakeRecord>;
  sound: MadeSound<SfxTakeRecord>;
  /** Of one sequence. */
  score: {
    about: {
      take: MusicTakeRecord;
      sequence: { id: string; name: string };
      /** Its place in the soundtrack that was ordered with it, and how long that is. */
      at: number;
      of: number;
    };
    answer: { pieces: { audioPath: string; durationSeconds: number }[] };
    progress: never;
  };
}

/** What is made for an actor belongs to no film. Whoever makes the actor asks for the answer, and closes the order when the
 *  actor has what it brought. */
interface ActorKinds {
  face: { about: object; answer: { imagePath: string }; progress: never };
  /** Of the headshot that is their place. */
  views: { about: object; answer: { images: ReferenceImage[] }; progress: never };
  /** One of them, taken anew. */
  view: { about: { headshotPath: string; type: string }; answer: { imagePath: string }; progress: never };
  /** Of a real person: the first one makes the actor. */
  portraits: { about: object; answer: object; progress: object };
  voices: { about: object; answer: { previews: VoicePreview[] }; progress: never };
  /** Of somebody whom the assistant is to cast. They wait until one is chosen. */
  headshots: {
    about: { description: string; castAs?: string; film: string | null };
    answer: { character: CastingCharacter; imagePaths: string[] };
    progress: never;
  };
  /** Of a recording. */
  clone: { about: object; answer: VoiceResult; progress: never };
}

export type ActorKind = keyof ActorKinds;

interface MadeSound<Take> {
  about: { take: Take };
  answer: { audioPath: string };
  progress: never;
}

/** As in "Audition ready". */
export const orderNames: Record<OrderKind, string> = {
  audition: "audition",
  picture: "picture",
  frame: "opening frame",
  render: "render",
  restyle: "restyled clip",
  take: "take",
  storyboard: "storyboard",
  music: "music",
  sound: "sound effect",
  score: "score",
  face: "face",
  views: "views of an actor",
  view: "view of an actor",
  portraits: "portraits",
  voices: "voices",
  headshots: "headshots",
  clone: "voice",
  swap: "new face",
  world: "world",
};

export type OrderKind = keyof OrderKinds;

/** What a film-maker pressed for. Services do it in as many jobs as it takes. */
export type Order<Kind extends OrderKind = OrderKind> = { [K in Kind]: OrderOf<K> }[Kind];

interface OrderOf<Kind extends OrderKind> {
  id: string;
  kind: Kind;
  /** What it is for. One thing at a time is made for a place. */
  place: string;
  about: OrderKinds[Kind]["about"];
  /** Null for pages that were never saved, absent for what belongs to no film. */
  film?: string | null;
  /** Of the film's manifest, by which a film is known again that was renamed meanwhile. */
  filmId?: string;
  orderedAt: string;
  /** Where its jobs are written down. */
  folders: string[];
  /** What its jobs have brought. */
  files: string[];
  /** Of those that others were made into: as soon as one is there, it stands for its parts. */
  parts?: Record<string, string[]>;
  /** What was told last of how far it is, and when. */
  progress?: OrderKinds[Kind]["progress"];
  progressAt?: string;
  /** The studio has lost sight of it, and only waits for its jobs. */
  isLate?: boolean;
  /** The machine has slept: its place waits no longer, though it may still come. */
  isFree?: boolean;
  /** Nothing remains to be ordered for it: the studio can end without a loss. */
  isAllOrdered?: true;
  /** What went wrong, though a job is still open. */
  setback?: Failure;
  /** That it has failed was announced. */
  isTold?: true;
  /** None as long as it is being made. */
  answer?: ({ success: true } & OrderKinds[Kind]["answer"]) | Failure;
}

export type NewOrder<Kind extends OrderKind = OrderKind> = {
  [K in Kind]: Pick<OrderOf<K>, "id" | "kind" | "place" | "about">;
}[Kind];

/** What a window is told: of an order that it knows, only what is new. */
export type OrderChange =
  Order | ({ id: string } & Partial<Pick<Order, "progress" | "progressAt">>) | ClosedOrder;

interface ClosedOrder {
  id: string;
  isClosed: true;
}

/** Whether its place is taken. A job that never ends bars it for an hour at most, and a world's for three. */
export function isInWork({ kind, answer, isFree, isLate, orderedAt }: Order, now: number): boolean {
  const longest = kind === "world" ? 3 * anHour : anHour;
  return !answer && !isFree && (!isLate || now - Date.parse(orderedAt) < longest);
}

const anHour = 60 * 60_000;
