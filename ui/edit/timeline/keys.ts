import { nearestFrame } from "../../../common/edit/frames.ts";
import { type Shortcuts, useKeys } from "../../kit/keys.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { extentOf } from "./measures.ts";
import { fitAll } from "./view.ts";

const timeline = useTimelineStore.getState;

/** The timeline's keys. A modifier with a question mark may be held or not. */
const actions: Record<string, () => void> = {
  "shift?+v": () => timeline().setActiveTool("select"),
  "shift?+a": () => timeline().setActiveTool("select"),
  "shift?+b": () => timeline().setActiveTool("blade"),
  "shift?+c": () => timeline().setActiveTool("blade"),
  "shift?+t": () => timeline().setActiveTool("trim"),
  "ctrl?+cmd?+alt?+shift?+=": () => timeline().setZoom(timeline().zoom + 10),
  "ctrl?+cmd?+alt?+shift?+plus": () => timeline().setZoom(timeline().zoom + 10),
  "ctrl?+cmd?+alt?+shift?+-": () => timeline().setZoom(timeline().zoom - 10),
  "alt?+shift?+\\": fitTimeline,
  "alt?+shift+z": fitTimeline,
  "shift?+s": () => timeline().toggleSnap(),
  "shift?+n": () => timeline().toggleSnap(),
  "mod+k": () => timeline().bladeAtPlayhead(),
  "mod+b": () => timeline().bladeAtPlayhead(),
  ",": () => timeline().insertClipAtPlayhead(),
  ".": () => timeline().overwriteClipAtPlayhead(),
  m: () => timeline().addMarker(nearestFrame(timeline().playheadPosition)),
  "shift+m": () => timeline().jumpToNextMarker(),
  "mod+shift+m": () => timeline().jumpToPrevMarker(),
  "mod?+delete": () => timeline().deleteSelectedClips(),
  "mod?+backspace": () => timeline().deleteSelectedClips(),
  "mod?+shift+delete": () => timeline().deleteSelectedClips(true),
  "mod?+shift+backspace": () => timeline().deleteSelectedClips(true),
  "mod+v": () => timeline().pasteClipsAtPlayhead(),
  "mod+a": () => timeline().selectAllClips(),
};

const undoActions: Record<string, () => void> = {
  "mod+z": () => timeline().undo(),
  "mod+shift+z": () => timeline().redo(),
};

/** Without a selection these keys are left to others. */
const selectionActions: Record<string, () => void> = {
  "mod+c": () => timeline().copySelectedClips(),
  "mod+x": () => timeline().cutSelectedClips(),
  "alt+,": () => timeline().nudgeSelectedClips(-1),
  "alt+.": () => timeline().nudgeSelectedClips(1),
  "alt+shift+,": () => timeline().nudgeSelectedClips(-10),
  "alt+shift+.": () => timeline().nudgeSelectedClips(10),
};

/** In COMPOSE it only takes back what was done to it: there the other keys are for the music. */
export function useTimelineKeys(): void {
  const isCutting = useProjectStore((state) => state.appMode === "edit");
  const hasSelection = useTimelineStore((state) => state.selectedClipIds.length > 0);
  useKeys(!isCutting ? undoing : hasSelection ? withSelection : withoutSelection);
}

export function fitTimeline(): void {
  fitAll(extentOf(timeline().getActiveSequence(), timeline().playheadPosition));
}

/** Gives up a drag, else the selection. */
function giveUp(): void {
  const { gestureStart, cancelGesture, clearSelection } = timeline();
  if (gestureStart) cancelGesture();
  else clearSelection();
}

const undoing = { ...handleTimelineKeys(undoActions), escape: giveUp };
const withoutSelection = { ...undoing, ...handleTimelineKeys(actions) };
const withSelection = { ...withoutSelection, ...handleTimelineKeys(selectionActions) };

function handleTimelineKeys(table: Record<string, () => void>): Shortcuts {
  return Object.fromEntries(
    Object.entries(table).flatMap(([keys, act]) =>
      // While a clip is dragged these keys do nothing: it could be deleted under the pointer.
      spelledOut(keys).map((each) => [each, () => timeline().gestureStart || act()]),
    ),
  );
}

/** "shift?+a" is "a" and "shift+a". */
function spelledOut(keys: string): string[] {
  const [, before = "", free, after = ""] = /^(.*?)(\w+)\?\+(.*)$/.exec(keys) ?? [];
  if (!free) return [keys];
  return [before + after, `${before}${free}+${after}`].flatMap(spelledOut);
}
