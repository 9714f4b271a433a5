import { appBridge } from "../stores/app-bridge.ts";
import { createStore } from "../stores/create-store.ts";

/** How it stands with the open film, for whoever shows it. */
export interface FilmStatus {
  /** A film is being opened or put back to an earlier state; at first the last one. */
  isLoading: boolean;
  isSaving: boolean;
  /** The stores hold something of the film that is not on disk yet. */
  isChanged: boolean;
  /** There is an earlier state of the film to go back to. */
  canUndo: boolean;
  /** The dialog about the film that is open. */
  dialog: "new film" | "restore a backup" | "clean up" | null;
  trouble: FilmTrouble | null;
}

/** Stays on screen until it is over or the user takes it away. */
export interface FilmTrouble {
  title: string;
  reason: string;
  /** "save a copy": the film itself is safe where it was, and no other save makes up for the one that failed. */
  way: "save elsewhere" | "save a copy" | "restore a backup" | "none";
}

export const useFilmStatus = createStore<FilmStatus>(() => ({
  isLoading: true,
  isSaving: false,
  isChanged: false,
  canUndo: false,
  dialog: null,
  trouble: null,
}));

Object.defineProperty(appBridge, "isLoadingProject", { get: () => useFilmStatus.getState().isLoading });

export function showTrouble(trouble: FilmTrouble): void {
  useFilmStatus.setState({ trouble });
}

export function endTrouble(): void {
  useFilmStatus.setState({ trouble: null });
}
