import { shownHeading } from "../../../common/screenplay/headings.ts";
import type { TakeRating } from "../../../common/takes.ts";
import { createStore } from "../../stores/create-store.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { segmentSceneContent, type TakeFlowSegment } from "./segments.ts";

/** Shooting rehearsed from the script: takes without a picture, which cost nothing and are rated like real ones. */

export interface TakeFlowContext {
  sceneNumber: number;
  sceneHeading: string;
  /** The scene's lines below its heading. */
  sceneContent: string;
  segmentNumber: number;
  takeNumber: number;
  videoUrl?: string;
  thumbnailUrl?: string;
  duration?: number;
}

interface TakeFlowStore {
  step: "idle" | "segmentation" | "generating" | "review";
  context: TakeFlowContext | null;
  segments: TakeFlowSegment[];
  /** What was noted about the take before, and then about this one. */
  previousNotes: string;
  /** The take on view, once it was rated: before that it isn't recorded. */
  takeId: string | null;
}

const idle: TakeFlowStore = { step: "idle", context: null, segments: [], previousNotes: "", takeId: null };

export const useTakeFlow = createStore<TakeFlowStore>(() => idle);

useProjectStore.subscribe(({ currentProject }, before) => {
  if (currentProject?.id !== before.currentProject?.id) closeTakeFlow();
});

export function closeTakeFlow(): void {
  useTakeFlow.setState(idle);
}

/** A scene whose first part is long enough to stand alone is offered in parts. */
export function startTakeFlow(sceneNumber: number, sceneHeading: string, sceneContent: string): void {
  const segments = segmentSceneContent(sceneContent, shownHeading(sceneHeading));
  const scene = { sceneNumber, sceneHeading, sceneContent };
  const isOffered = segments.length > 1 && segments[0]!.estimatedDuration >= 20;
  if (!isOffered) return void generateTake({ ...scene, segmentNumber: 1 });
  const context = { ...scene, segmentNumber: 1, takeNumber: 1 };
  useTakeFlow.setState({ ...idle, step: "segmentation", segments, context });
}

export async function generateTake(scene: Omit<TakeFlowContext, "takeNumber">): Promise<void> {
  const { sceneNumber, sceneHeading, sceneContent, segmentNumber } = scene;
  const { getNextTakeNumber, getTakesForSegment } = useTakesStore.getState();
  const takeNumber = getNextTakeNumber(sceneNumber, segmentNumber);
  const lastTake = getTakesForSegment(sceneNumber, segmentNumber).at(-1);
  const context = { sceneNumber, sceneHeading, sceneContent, segmentNumber, takeNumber };
  useTakeFlow.setState({ ...idle, step: "generating", context });
  const made = await mockGenerateTake(context);
  // Another film was opened meanwhile.
  if (useTakeFlow.getState().context !== context) return;
  useTakeFlow.setState({
    step: "review",
    context: { ...context, ...made },
    previousNotes: lastTake?.metadata.notesAfterTake ?? "",
  });
}

async function mockGenerateTake({ sceneNumber, segmentNumber, takeNumber }: TakeFlowContext) {
  await new Promise((resolve) => setTimeout(resolve, 3000));
  const name = `scene_${sceneNumber}_seg_${segmentNumber}_take_${takeNumber}`;
  return {
    videoUrl: `mock://video/${name}.mp4`,
    thumbnailUrl: `mock://thumbnail/${name}.jpg`,
    duration: 15,
  };
}

/** The first rating records the take, a later one changes it. */
export function rateTake(rating: TakeRating, notes: string): void {
  const { context, takeId, previousNotes } = useTakeFlow.getState();
  if (!context?.videoUrl) return;
  if (takeId) useTakesStore.getState().updateTakeRating(takeId, rating);
  else useTakeFlow.setState({ takeId: record(context, rating, previousNotes) });
  noteOnTake(notes);
}

/** A take that was never rated keeps no notes: it isn't there. */
export function noteOnTake(notes: string): void {
  const { takeId } = useTakeFlow.getState();
  const { getTakeById, updateTakeNotes } = useTakesStore.getState();
  const take = takeId && getTakeById(takeId);
  if (!take) return;
  updateTakeNotes(take.id, take.metadata.notesBeforeTake ?? "", notes);
  useTakeFlow.setState({ previousNotes: notes });
}

function record(context: TakeFlowContext, rating: TakeRating, notesBeforeTake: string): string {
  const { sceneNumber, sceneHeading, segmentNumber, takeNumber } = context;
  const { filmStock, genre, directingStyle, dpStyle, aspectRatio, era } =
    useProjectStore.getState().currentProject?.settings ?? {};
  const about = { sceneNumber, segmentNumber, takeNumber };
  return useTakesStore.getState().addTake({
    ...about,
    metadata: {
      ...{ ...about, sceneHeading, rating, notesBeforeTake },
      createdAt: new Date().toISOString(),
      duration: context.duration ?? 15,
      filePath: context.videoUrl!,
      thumbnailPath: context.thumbnailUrl,
      ...{ filmStock, genre, directingStyle, dpStyle, aspectRatio, era },
    },
  });
}
