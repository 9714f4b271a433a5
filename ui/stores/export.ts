/*
 * Keeps the state of the export dialog: the sequence it is open for, the chosen settings and the
 * progress. Opening resets settings and progress, and patches are then merged into them; nothing
 * in here renders.
 */
import { createStore } from "./create-store.ts";

/** Which sequence the export dialog is open for, and how its export goes. */
export interface ExportStore {
  isDialogOpen: boolean;
  exportingSequenceId: string | null;
  settings: ExportSettings;
  progress: ExportProgress;

  openDialog(sequenceId: string): void;
  closeDialog(): void;
  updateSettings(patch: Partial<ExportSettings>): void;
  startExport(): void;
  updateProgress(patch: Partial<ExportProgress>): void;
  cancelExport(): void;
}

export interface ExportSettings {
  format: string;
  resolution: string;
  frameRate: number;
  quality: string;
  audioCodec: string;
  audioSampleRate: number;
  outputPath: string;
}

export interface ExportProgress {
  isExporting: boolean;
  progress: number;
  currentFrame: number;
  totalFrames: number;
  estimatedTimeRemaining: number;
}

const defaultSettings: ExportSettings = {
  format: "h264",
  resolution: "1080p",
  frameRate: 24,
  quality: "high",
  audioCodec: "aac",
  audioSampleRate: 48_000,
  outputPath: "",
};

/**
 * Shared as the starting value and by each reset, like defaultSettings, so neither may be changed
 * in place; updates spread them into new objects.
 */
const idle: ExportProgress = {
  isExporting: false,
  progress: 0,
  currentFrame: 0,
  totalFrames: 0,
  estimatedTimeRemaining: 0,
};

export const useExportStore = createStore<ExportStore>((set) => ({
  isDialogOpen: false,
  exportingSequenceId: null,
  settings: defaultSettings,
  progress: idle,

  openDialog: (sequenceId) =>
    set({ isDialogOpen: true, exportingSequenceId: sequenceId, settings: defaultSettings, progress: idle }),
  // Leaves settings and progress as they are; the next openDialog resets them.
  closeDialog: () => set({ isDialogOpen: false, exportingSequenceId: null }),
  updateSettings: (patch) => set(({ settings }) => ({ settings: { ...settings, ...patch } })),
  // Sets progress and currentFrame back to 0 but keeps totalFrames and estimatedTimeRemaining from
  // before.
  startExport: () =>
    set(({ progress }) => ({ progress: { ...progress, isExporting: true, progress: 0, currentFrame: 0 } })),
  updateProgress: (patch) => set(({ progress }) => ({ progress: { ...progress, ...patch } })),
  // Resets the numbers only; the dialog stays open for its sequence.
  cancelExport: () => set({ progress: idle }),
}));
