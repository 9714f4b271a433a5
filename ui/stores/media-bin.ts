/*
 * Holds the state of the clip bin and the source viewer: the chosen clip with its marks, filters
 * and views, folders of takes, and clips waiting for the effects panel. Folders refer to takes by
 * id, so filing or removing a take changes only the folder. Edits to a single folder go through
 * changeFolder, which replaces that folder in the list. Choosing a clip and clearing the bin both
 * reset the marks, because marks mean something only on the clip they were set on.
 */
import type { EffectQueueItem } from "../../common/edit/effect-queue.ts";
import { newId } from "../../common/identifiers.ts";
import type { SceneRecord } from "../../common/production.ts";
import { patched, withChanged, without } from "../../common/records.ts";
import type { TakeRating } from "../../common/takes.ts";
import { createStore } from "./create-store.ts";

/** The Edit tab's clip bin and source viewer, in memory only. */
export interface MediaBinStore {
  viewerMode: "source" | "program";
  /** A take or an imported video. */
  selectedSourceClipId: string | null;
  /** Marks on that clip, in seconds. */
  inPoint: number | null;
  outPoint: number | null;
  /** Clips that the effects panel is to take over. */
  pendingEffectClips: EffectQueueItem[];
  searchQuery: string;
  ratingFilter: TakeRating | "all";
  folders: BinFolder[];
  viewMode: "by-scene" | "by-folder";
  /**
   * Ids of the folders that are shown closed; a folder that is not in here is open.
   */
  collapsedFolders: ReadonlySet<string>;

  /** Shows the clip in the source viewer, without marks. */
  setSelectedSourceClip(id: string | null): void;
  setViewerMode(mode: MediaBinStore["viewerMode"]): void;
  setInPoint(seconds: number | null): void;
  setOutPoint(seconds: number | null): void;
  clearInOutPoints(): void;
  queueEffectClips(clips: EffectQueueItem[]): void;
  clearEffectQueue(): void;
  setSearchQuery(query: string): void;
  setRatingFilter(rating: MediaBinStore["ratingFilter"]): void;
  setViewMode(mode: MediaBinStore["viewMode"]): void;
  /** Answers the new folder's id. */
  createFolder(name: string): string;
  deleteFolder(id: string): void;
  renameFolder(id: string, name: string): void;
  addTakeToFolder(takeId: string, folderId: string): void;
  removeTakeFromFolder(takeId: string, folderId: string): void;
  toggleFolderCollapse(id: string): void;
  /** Starts again with one empty folder for each scene. */
  initializeSceneFolders(scenes: SceneRecord[]): void;
  /** Filters and views stay as the film-maker set them. */
  clearBin(): void;
}

/**
 * The number in sceneNumber is set only on folders made from scenes; those made by hand go without
 * it.
 */
export interface BinFolder {
  id: string;
  name: string;
  takeIds: string[];
  isAutoCreated: boolean;
  sceneNumber?: number;
}

/**
 * Spread into several changes, so that both marks are always dropped together.
 */
const noMarks = { inPoint: null, outPoint: null };

export const useMediaBinStore = createStore<MediaBinStore>((set) => {
  const changeFolder = (id: string, change: (folder: BinFolder) => BinFolder) =>
    set(({ folders }) => ({ folders: withChanged(folders, id, change) }));

  return {
    viewerMode: "source",
    selectedSourceClipId: null,
    ...noMarks,
    pendingEffectClips: [],
    searchQuery: "",
    ratingFilter: "all",
    folders: [],
    viewMode: "by-scene",
    collapsedFolders: new Set(),

    // One single change, so no subscriber sees the new clip with the marks of the last one.
    setSelectedSourceClip: (selectedSourceClipId) =>
      set({ selectedSourceClipId, viewerMode: "source", ...noMarks }),
    setViewerMode: (viewerMode) => set({ viewerMode }),
    setInPoint: (inPoint) => set({ inPoint }),
    setOutPoint: (outPoint) => set({ outPoint }),
    clearInOutPoints: () => set(noMarks),
    // Replaces what was waiting; it does not add to it.
    queueEffectClips: (pendingEffectClips) => set({ pendingEffectClips }),
    clearEffectQueue: () => set({ pendingEffectClips: [] }),
    setSearchQuery: (searchQuery) => set({ searchQuery }),
    setRatingFilter: (ratingFilter) => set({ ratingFilter }),
    setViewMode: (viewMode) => set({ viewMode }),

    createFolder(name) {
      const folder = { id: newId("folder"), name, takeIds: [], isAutoCreated: false };
      set(({ folders }) => ({ folders: [...folders, folder] }));
      return folder.id;
    },
    deleteFolder: (id) => set(({ folders }) => ({ folders: without(folders, id) })),
    renameFolder: (id, name) => changeFolder(id, (folder) => patched(folder, { name })),
    // The Set drops a second entry and keeps the first place: ["t1", "t2"] with "t1" added stays
    // ["t1", "t2"].
    addTakeToFolder: (takeId, folderId) =>
      changeFolder(folderId, (folder) =>
        patched(folder, { takeIds: [...new Set([...folder.takeIds, takeId])] }),
      ),
    removeTakeFromFolder: (takeId, folderId) =>
      changeFolder(folderId, (folder) =>
        patched(folder, { takeIds: folder.takeIds.filter((id) => id !== takeId) }),
      ),
    // The symmetric difference with a set of one id adds the id if it is missing and takes it out
    // if it is there. It also gives a new Set, which createStore needs in order to see a change.
    toggleFolderCollapse: (id) =>
      set(({ collapsedFolders }) => ({
        collapsedFolders: collapsedFolders.symmetricDifference(new Set([id])),
      })),
    // Replaces all folders, also those made by hand. The id follows the scene's own number and the
    // name its place in the list: scenes numbered 5 and 7 give folder_scene_5 named "Scene 1" and
    // folder_scene_7 named "Scene 2". As the ids come out the same each time, a scene folder that
    // was collapsed stays so.
    initializeSceneFolders: (scenes) =>
      set({
        folders: scenes.map(({ number }, index) => ({
          id: `folder_scene_${number}`,
          name: `Scene ${index + 1}`,
          takeIds: [],
          isAutoCreated: true,
          sceneNumber: number,
        })),
      }),
    // Leaves viewerMode and collapsedFolders alone too.
    clearBin: () => set({ selectedSourceClipId: null, ...noMarks, folders: [], pendingEffectClips: [] }),
  };
});
