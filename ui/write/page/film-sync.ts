import type { EditorState } from "prosemirror-state";
import { takeInLocations, takeInScenes } from "../../film/breakdown.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { rememberPlace } from "./last-place.ts";
import { countScript, usePageStatus } from "./page-status.ts";
import { isBlankPage, pageBlocks } from "./schema.ts";

/** The film's scenes, locations and characters follow the script at each pause in typing. */

const pause = 600;
let timer: ReturnType<typeof setTimeout> | undefined;

export function syncSoon(): void {
  clearTimeout(timer);
  timer = setTimeout(syncWaiting, pause);
}

/** Takes in what was typed since the last pause, if anything was. */
export function syncWaiting(): void {
  if (timer !== undefined) sync(false);
}

/** Done at the next pause in typing. */
export async function writerPauses(): Promise<void> {
  while (timer !== undefined) await new Promise((resolve) => setTimeout(resolve, 50));
}

/** Takes in everything, also the heading under the cursor: whoever leaves the page has finished it. */
export function syncAll(): void {
  sync(true);
}

/** The page shows something that the film has already. */
export function forgetWaitingSync(): void {
  clearTimeout(timer);
  timer = undefined;
}

function sync(isLeaving: boolean): void {
  forgetWaitingSync();
  const { view, plainText } = usePageStatus.getState();
  if (!view || plainText !== null) return;
  const { state } = view;
  if (isBlankPage(state.doc) && useProductionStore.getState().scenes.length > 0) {
    console.warn(
      "[script-editor] SKIPPED store sync — editor doc empty but store has scenes (project-open race); store preserved",
    );
    return;
  }
  countScript(state);
  rememberPlace(state.selection.head);
  useScreenplayStore.getState().updateScreenplay(state.doc);
  const typing = isLeaving ? undefined : headingUnderCursor(state);
  takeInScenes(pageBlocks(state.doc), typing);
  takeInLocations(typing);
}

function headingUnderCursor({ doc, selection: { $head } }: EditorState): number | undefined {
  const block = pageBlocks(doc)[$head.index(0)];
  return block?.type === "scene_heading" ? block.sceneNumber : undefined;
}
