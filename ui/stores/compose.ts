/*
 * Holds what the Compose tab works with: its settings, a status summary, flags and messages for
 * what runs, and two lists of takes, music and effects. Both lists work the same way: a take is
 * put in front, perhaps still without a file, and a later update fills in its audioPath. Once a
 * path is known it is also handed to the timeline store, so that a clip placed under the take's id
 * gets the file. In each add and update the list changes first and the timeline hears of it
 * afterwards.
 */
import type { CompositionType, MusicTakeRecord, SfxTakeRecord } from "../../common/compose/takes.ts";
import { patched, withChanged, without } from "../../common/records.ts";
import { createStore } from "./create-store.ts";
import { useTimelineStore } from "./timeline.ts";

/** The Compose tab: its settings, what runs, and the music and effects it made. */
export interface ComposeStore {
  settings: ComposeSettings;
  status: ComposeStatus;
  /** Both newest first. */
  musicTakes: MusicTakeRecord[];
  sfxTakes: SfxTakeRecord[];

  isLoading: boolean;
  composeError: string | null;
  musicDirection: string;
  isScoringInProgress: boolean;
  /**
   * Null when there is no progress to show; setIsScoringInProgress does not reset it.
   */
  scoringProgress: ScoringProgress | null;
  showSoundtrackConfirm: boolean;
  isSfxLoading: boolean;
  sfxError: string | null;
  sfxDirection: string;
  /** Seconds. */
  sfxDuration: number;
  sfxLoop: boolean;
  isProcessingAudio: boolean;
  audioProcessingMessage: string | null;
  /** The tab's own operations, for its panels. */
  _composeCallback: ComposeCallback | null;
  _soundtrackCallback: ComposeCallback | null;

  updateSettings(patch: Partial<ComposeSettings>): void;
  updateStatus(patch: Partial<ComposeStatus>): void;
  addMusicTake(take: MusicTakeRecord): void;
  updateMusicTake(id: string, patch: Partial<MusicTakeRecord>): void;
  removeMusicTake(id: string): void;
  addSfxTake(take: SfxTakeRecord): void;
  updateSfxTake(id: string, patch: Partial<SfxTakeRecord>): void;
  removeSfxTake(id: string): void;
  setIsLoading(isLoading: boolean): void;
  setComposeError(error: string | null): void;
  setMusicDirection(direction: string): void;
  setIsScoringInProgress(isScoring: boolean): void;
  setScoringProgress(progress: ScoringProgress | null): void;
  setShowSoundtrackConfirm(show: boolean): void;
  setIsSfxLoading(isLoading: boolean): void;
  setSfxError(error: string | null): void;
  setSfxDirection(direction: string): void;
  setSfxDuration(seconds: number): void;
  setSfxLoop(loop: boolean): void;
  setIsProcessingAudio(isProcessing: boolean): void;
  setAudioProcessingMessage(message: string | null): void;
  registerComposeCallback(callback: ComposeCallback | null): void;
  registerSoundtrackCallback(callback: ComposeCallback | null): void;
  /** Another film is open: it has no music yet. */
  clearComposeTakes(): void;
}

/**
 * The compositionType here is separate from the one in ComposeStatus, and sfxLoop from the store's
 * own field of that name: updateSettings changes only the ones in here.
 */
export interface ComposeSettings {
  compositionType: CompositionType;
  selectedMoods: string[];
  selectedGenres: string[];
  selectedSfxCategories: string[];
  sfxLoop: boolean;
}

export interface ComposeStatus {
  selectedSceneNumbers: number[];
  compositionType: CompositionType;
  moodSummary: string;
  genreSummary: string;
  takeCount: number;
}

export interface ScoringProgress {
  current: number;
  total: number;
  sequenceName: string;
}

export type ComposeCallback = () => void | Promise<void>;

export const useComposeStore = createStore<ComposeStore>((set) => ({
  settings: {
    compositionType: "score",
    selectedMoods: ["Tense"],
    selectedGenres: ["Classical Chamber"],
    selectedSfxCategories: [],
    sfxLoop: false,
  },
  status: {
    selectedSceneNumbers: [],
    compositionType: "score",
    moodSummary: "",
    genreSummary: "",
    takeCount: 0,
  },
  musicTakes: [],
  sfxTakes: [],
  isLoading: false,
  composeError: null,
  musicDirection: "",
  isScoringInProgress: false,
  scoringProgress: null,
  showSoundtrackConfirm: false,
  isSfxLoading: false,
  sfxError: null,
  sfxDirection: "",
  sfxDuration: 5,
  sfxLoop: false,
  isProcessingAudio: false,
  audioProcessingMessage: null,
  _composeCallback: null,
  _soundtrackCallback: null,

  // The patch is merged, so fields it leaves out keep their values: new moods do not touch
  // compositionType.
  updateSettings: (patch) => set(({ settings }) => ({ settings: patched(settings, patch) })),
  updateStatus: (patch) => set(({ status }) => ({ status: patched(status, patch) })),
  // Another record with the same file is dropped before the new one goes in front, so a file found
  // earlier is not listed twice.
  addMusicTake: (take) => {
    set(({ musicTakes }) => ({ musicTakes: [take, ...withoutFound(musicTakes, take)] }));
    nameFile(take.id, take);
  },
  // Keeps the take at its place in the list. The path in the patch is compared with the other
  // takes before the patch is applied, so that a duplicate found on the disk gives way to the take
  // that waited for the file.
  updateMusicTake: (id, patch) => {
    set(({ musicTakes }) => ({
      musicTakes: withChanged(withoutFound(musicTakes, { id, ...patch }), id, (take) => patched(take, patch)),
    }));
    // Gets the patch and not the whole take: a change without a path, such as a new title, does
    // not reach the timeline.
    nameFile(id, patch);
  },
  // Changes this list only; the timeline is not told.
  removeMusicTake: (id) => set(({ musicTakes }) => ({ musicTakes: without(musicTakes, id) })),
  addSfxTake: (take) => {
    set(({ sfxTakes }) => ({ sfxTakes: [take, ...withoutFound(sfxTakes, take)] }));
    nameFile(take.id, take);
  },
  updateSfxTake: (id, patch) => {
    set(({ sfxTakes }) => ({
      sfxTakes: withChanged(withoutFound(sfxTakes, { id, ...patch }), id, (take) => patched(take, patch)),
    }));
    nameFile(id, patch);
  },
  removeSfxTake: (id) => set(({ sfxTakes }) => ({ sfxTakes: without(sfxTakes, id) })),
  // From here on each setter replaces a single field and leaves its neighbours alone:
  // setIsLoading(false), for example, does not clear composeError.
  setIsLoading: (isLoading) => set({ isLoading }),
  setComposeError: (composeError) => set({ composeError }),
  setMusicDirection: (musicDirection) => set({ musicDirection }),
  setIsScoringInProgress: (isScoringInProgress) => set({ isScoringInProgress }),
  setScoringProgress: (scoringProgress) => set({ scoringProgress }),
  setShowSoundtrackConfirm: (showSoundtrackConfirm) => set({ showSoundtrackConfirm }),
  setIsSfxLoading: (isSfxLoading) => set({ isSfxLoading }),
  setSfxError: (sfxError) => set({ sfxError }),
  setSfxDirection: (sfxDirection) => set({ sfxDirection }),
  setSfxDuration: (sfxDuration) => set({ sfxDuration }),
  setSfxLoop: (sfxLoop) => set({ sfxLoop }),
  setIsProcessingAudio: (isProcessingAudio) => set({ isProcessingAudio }),
  setAudioProcessingMessage: (audioProcessingMessage) => set({ audioProcessingMessage }),
  // One callback is held at a time: a new one replaces the last, and null takes it away.
  registerComposeCallback: (_composeCallback) => set({ _composeCallback }),
  registerSoundtrackCallback: (_soundtrackCallback) => set({ _soundtrackCallback }),
  clearComposeTakes: () => set({ musicTakes: [], sfxTakes: [] }),
}));

/** A file that was found on the disk may turn out to be what somebody still waits for. */
function withoutFound<Take extends { id: string; audioPath: string | null }>(
  takes: Take[],
  { id, audioPath }: { id: string; audioPath?: string | null },
): Take[] {
  // Without a path nothing is filtered, since takes that still wait all have null and are not the
  // same file. The take with the given id stays even if it already has this path, or an update
  // would remove the record it is about to change. Example: with x at "/a.mp3" and y at null,
  // giving y "/a.mp3" drops x and keeps y.
  return audioPath ? takes.filter((take) => take.id === id || take.audioPath !== audioPath) : takes;
}

/** A piece may lie on the timeline while it is being made. */
function nameFile(id: string, { audioPath }: { audioPath?: string | null }): void {
  // While the path is missing or null the clip goes on naming the take by its id.
  if (audioPath) useTimelineStore.getState().giveFile(id, audioPath);
}
