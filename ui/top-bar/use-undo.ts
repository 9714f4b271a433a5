/*
 * Joins two kinds of undo into one set of values for the toolbar: that of the timeline store and
 * that of the film's snapshots. Whether the film can go back is kept in the film status store, set
 * by asking the bridge and by the event of a new snapshot.
 */
import { useEffect, useState } from "react";
import type { RestoredSnapshot } from "../../bridge/contracts/project.ts";
import { failure } from "../../common/result.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { goBack } from "../film/film-commands.ts";
import { useFilmStatus } from "../film/film-status.ts";
import { useKeys } from "../kit/keys.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { saveSourceLabels } from "./save-source-labels.ts";

/** Takes back the last change by button, key and menu: where the film is cut, that of the cut, elsewhere that of the film,
 *  whatever room it was made in. */
export function useUndo() {
  const ofFilm = useFilmUndo();
  const ofCut = useCutUndo();
  const hasTimeline = useProjectStore((state) => state.appMode === "edit" || state.appMode === "compose");
  // The timeline has this key in its rooms.
  useKeys({ "mod+z": !hasTimeline && ofFilm.undo });
  // In the timeline's rooms the cut's values replace the film's of the same name. The notice stays
  // the film's, as the cut has none.
  return { ...ofFilm, ...(hasTimeline ? ofCut : { words: "Undo" }) };
}

function useCutUndo() {
  const canUndo = useTimelineStore(({ history, historyIndex }) => history[historyIndex] !== undefined);
  return { words: "Undo in the cut", canUndo, isUndoing: false, undo: useTimelineStore.getState().undo };
}

function useFilmUndo() {
  const film = useProjectStore((state) => state.currentProject?.path);
  const canUndo = useFilmStatus((state) => state.canUndo);
  const [isUndoing, setUndoing] = useState(false);
  const [notice, setNotice] = useState<{ id: number; text: string }>();

  useEffect(() => {
    let isCurrent = true;
    // The answer for the film before must not stand while the new one is asked for.
    setCanUndo(false);
    if (film) void askCanUndo().then((can) => isCurrent && setCanUndo(can));
    return () => {
      isCurrent = false;
    };
  }, [film]);
  useEffect(() => onStudioEvent("snapshot:created", () => setCanUndo(true)), []);

  async function undo(): Promise<void> {
    // Somebody may be quicker than the save of what they did.
    const mayUndo = canUndo || useFilmStatus.getState().isChanged;
    // The key gets here without passing the button, so its disabled state is not enough.
    if (!film || !mayUndo || isUndoing) return;
    setUndoing(true);
    try {
      // Asked afresh, because an unsaved change alone lets the user in, and that doesn't prove
      // there is a snapshot.
      const restored = await goBack(async () =>
        (await askCanUndo()) ? bridge()!.projectUndo() : failure("There is nothing to take back."),
      );
      if (restored?.success) setNotice({ id: Date.now(), text: wordsFor(restored) });
      else setCanUndo(await askCanUndo());
    } finally {
      setUndoing(false);
    }
  }

  return { canUndo, isUndoing, undo, notice, forgetNotice: () => setNotice(undefined) };
}

function setCanUndo(canUndo: boolean): void {
  useFilmStatus.setState({ canUndo });
}

async function askCanUndo(): Promise<boolean> {
  // No bridge and a failed call both count as nothing to undo.
  const answer = await bridge()
    ?.projectListSnapshots()
    .catch(() => null);
  return Boolean(answer?.canUndo);
}

/**
 * A snapshot from 14:05:09 local time with the trigger "takes" reads "Restored to 02:05:09 PM ·
 * Take added".
 */
function wordsFor({ timestamp, trigger }: RestoredSnapshot): string {
  const digits = "2-digit";
  const time = timestamp
    ? new Date(timestamp).toLocaleTimeString("en-US", { hour: digits, minute: digits, second: digits })
    : "unknown time";
  return `Restored to ${time}${trigger ? ` · ${saveSourceLabels[trigger] ?? trigger}` : ""}`;
}
