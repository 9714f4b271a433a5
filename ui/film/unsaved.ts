import { hasStyle } from "../../common/project.ts";
import { isSame, storedAlike } from "../../common/records.ts";
import { bridge } from "../bridge.ts";
import { appBridge } from "../stores/app-bridge.ts";
import { useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { useTakesStore } from "../stores/takes.ts";
import { onCutChange } from "./cut-in-stores.ts";
import { type Film, filmInStores } from "./film-record.ts";
import { useFilmStatus } from "./film-status.ts";

/** The film as it last went to disk or came from there. */
let saved = filmInStores();

export function rememberSaved(film = filmInStores()): void {
  saved = film;
  useFilmStatus.setState({ isChanged: false });
  noticeChange();
}

/** Whether a document is what the film last had on disk. */
export function isAsSaved(part: keyof Film, stored: unknown): boolean {
  return storedAlike(stored, saved[part]);
}

/** What is gone and was there when the film last went to disk or came from there: from a window that never had it, the
 *  main process takes no empty list and no bare look. */
export function emptiedParts(film: Film): (keyof Film)[] {
  const lists = (["characters", "locations"] as const).filter(
    (part) => saved[part].length > 0 && film[part].length === 0,
  );
  return hasStyle(saved.settings) && !hasStyle(film.settings) ? [...lists, "settings"] : lists;
}

/** The first change after a save is told to the main process, which marks the window's title. */
export function noticeChange(): void {
  if (appBridge.isLoadingProject || useFilmStatus.getState().isChanged) return;
  if (isSame(filmInStores(), saved)) return;
  useFilmStatus.setState({ isChanged: true });
  if (useProjectStore.getState().currentProject?.path) void bridge()?.markUnsaved();
}

/** Listens to everything that a film is saved from, until the answer is called. */
export function onFilmStoresChange(listener: () => void): () => void {
  const stores = [useScreenplayStore, useProductionStore, useProjectStore, useTakesStore, useCastStore];
  const stops = [...stores.map((store) => store.subscribe(listener)), onCutChange(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}

onFilmStoresChange(noticeChange);
