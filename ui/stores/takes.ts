import { newId } from "../../common/identifiers.ts";
import { patched, recordWithId, steadyLists, withChanged, without } from "../../common/records.ts";
import { playableFile, type TakeRating, type TakeRecord } from "../../common/takes.ts";
import { createStore } from "./create-store.ts";
import { sendToFilm } from "./send-to-film.ts";

/** The recorded takes of the open film. */
export interface TakesStore {
  takes: TakeRecord[];
  segments: SegmentRecord[];
  /** The videos of takes that were removed since the film was opened. */
  removedVideos: string[];

  /** Answers the new take's id. */
  addTake(take: Omit<TakeRecord, "id" | "createdAt">): string;
  updateTake(id: string, patch: Partial<TakeRecord>): void;
  updateTakeRating(id: string, rating: TakeRating): void;
  updateTakeNotes(id: string, before: string, after: string): void;
  getTakesForScene(sceneNumber: number): TakeRecord[];
  getTakesForSegment(sceneNumber: number, segmentNumber: number): TakeRecord[];
  getTakeById(id: string): TakeRecord | undefined;
  /** Takes are numbered through a scene, whatever their segments. */
  getNextTakeNumber(sceneNumber: number, segmentNumber?: number): number;
  /** Forgets the take; its file stays. */
  removeTake(id: string): void;

  addSegment(segment: Omit<SegmentRecord, "id">): string;
  getSegmentsForScene(sceneNumber: number): SegmentRecord[];

  clearAllTakes(): void;
}

export interface SegmentRecord {
  id: string;
  sceneNumber: number;
  [field: string]: unknown;
}

export const useTakesStore = createStore<TakesStore>((set, get) => {
  const steadyTakes = steadyLists<TakeRecord>();
  const steadySegments = steadyLists<SegmentRecord>();

  const changeTake = (id: string, change: (take: TakeRecord) => TakeRecord) =>
    set(({ takes }) => ({ takes: withChanged(takes, id, change) }));

  return {
    takes: [],
    segments: [],
    removedVideos: [],

    addTake(fields) {
      const take = { ...fields, id: newId("take"), createdAt: new Date().toISOString() };
      // A look at the disk may have found its file first.
      const isFound = ({ id, metadata }: TakeRecord) =>
        id.endsWith("_disk") && metadata?.filePath === take.metadata?.filePath;
      set(({ takes, removedVideos }) => ({
        takes: [...takes.filter((other) => !isFound(other)), take],
        removedVideos: removedVideos.filter((video) => video !== take.metadata?.filePath),
      }));
      return take.id;
    },
    updateTake: (id, patch) => changeTake(id, (take) => patched(take, patch)),
    updateTakeRating: (id, rating) =>
      changeTake(id, (take) => patched(take, { metadata: patched(take.metadata, { rating }) })),
    updateTakeNotes: (id, notesBeforeTake, notesAfterTake) =>
      changeTake(id, (take) =>
        patched(take, { metadata: patched(take.metadata, { notesBeforeTake, notesAfterTake }) }),
      ),
    getTakesForScene: (sceneNumber) =>
      steadyTakes(
        sceneNumber,
        get().takes.filter((take) => take.sceneNumber === sceneNumber),
      ),
    getTakesForSegment: (sceneNumber, segmentNumber) =>
      steadyTakes(
        `${sceneNumber}/${segmentNumber}`,
        get().takes.filter(
          (take) => take.sceneNumber === sceneNumber && take.segmentNumber === segmentNumber,
        ),
      ),
    getTakeById: (id) => recordWithId(get().takes, id),
    getNextTakeNumber: (sceneNumber) =>
      1 +
      Math.max(
        0,
        ...get()
          .getTakesForScene(sceneNumber)
          .map((take) => take.takeNumber || 0),
      ),
    removeTake(id) {
      const video = playableFile(get().getTakeById(id));
      set(({ takes, removedVideos }) => ({
        takes: without(takes, id),
        removedVideos: video ? [...removedVideos, video] : removedVideos,
      }));
    },

    addSegment(fields) {
      const segment = { ...fields, id: newId("segment") } as SegmentRecord;
      set(({ segments }) => ({ segments: [...segments, segment] }));
      return segment.id;
    },
    getSegmentsForScene: (sceneNumber) =>
      steadySegments(
        sceneNumber,
        get().segments.filter((segment) => segment.sceneNumber === sceneNumber),
      ),

    clearAllTakes: () => set({ takes: [], segments: [], removedVideos: [] }),
  };
});

/** Writes the list of takes to disk at once. */
export function saveTakesNow(): void {
  sendToFilm(
    "savesTakesImmediately",
    () => useTakesStore.getState().takes,
    () => ({ removedTakes: useTakesStore.getState().removedVideos }),
  );
}
