/*
 * Plays the clip chosen in the bin, lets its in and out points be set, and offers two actions if
 * it is a take. One playback store, made here, ties the player, the keys, the transport and the
 * saving of a frame together. The marks live in the bin's store instead: `mark` writes them there
 * and `useMarks` brings them back into the next render. Both actions go through `act`, which turns
 * their outcome into the words below the buttons.
 */
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { messageOf } from "../../../common/result.ts";
import { playableFile, type TakeRecord } from "../../../common/takes.ts";
import { Button } from "../../kit/button.tsx";
import { useKeys } from "../../kit/keys.ts";
import { EmptyMonitor } from "../../look/empty-monitor.tsx";
import { createPlayback, type PlaybackStore } from "../../media/playback.ts";
import { markKeys, Player, playerKeys } from "../../media/player.tsx";
import type { Marks } from "../../media/scrub-bar.tsx";
import { Transport } from "../../media/transport.tsx";
import { useImportedMediaStore } from "../../stores/imported-media.ts";
import { useMediaBinStore } from "../../stores/media-bin.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { baseNextTakeOnSource, saveSourceFrame } from "./source-actions.ts";
import { useSourceTitle } from "./source-title.ts";
import styles from "./viewer.module.css";

const noId = "";

/** Plays the clip that was chosen in the bin, and marks what of it goes into the cut. */
export function SourceViewer() {
  const id = useMediaBinStore((state) => state.selectedSourceClipId) ?? noId;
  const marks = useMarks();
  const take = useTakesStore((state) => state.getTakeById(id));
  const video = useImportedMediaStore((state) => state.getVideoById(id));
  const title = useSourceTitle(id);
  // A take without a playable file does not fall back to an imported video. The path then stays
  // undefined, which shows the empty monitor, disables the transport and hides the actions.
  const path = playableFile(take) ?? (take ? undefined : video?.filePath);
  // React calls `createPlayback` once, for the first render. The store therefore outlives a change
  // of clip, while the player is built anew by its key.
  const [playback] = useState(createPlayback);

  useEffect(() => {
    if (take) fireWindowEvent("take_previewed_in_edit");
  }, [take]);
  // The cut answers to the other keys of a player.
  const { space, home, end, ...shared } = playerKeys(playback);
  // A hook can't be skipped, so without a file it gets an empty set and no key acts on a player
  // that isn't there.
  useKeys(path ? { ...shared, ...markKeys(playback, marks, mark) } : {});

  return (
    <section className={styles.monitor} data-shows="source" data-neutral aria-label="Source">
      <header>
        <span className={styles.tag}>SOURCE</span>
        {title && <b>{title}</b>}
      </header>
      <div className={styles.picture}>
        {path ? (
          <Player
            key={id}
            label={title ?? "Source"}
            path={path}
            playback={playback}
            controls="none"
            keys={false}
          />
        ) : (
          <EmptyMonitor title="Source Viewer">Click a take in the Clip Bin to load</EmptyMonitor>
        )}
      </div>
      <SourceTransport playback={playback} marks={marks} disabled={!path} />
      {take && path && <TakeActions key={id} take={take} playback={playback} />}
    </section>
  );
}

function SourceTransport({
  playback,
  ...rest
}: {
  playback: PlaybackStore;
  marks: Marks;
  disabled: boolean;
}) {
  const state = useStore(playback);
  // An empty object clears both marks, because `mark` takes whatever is left out as null.
  return <Transport {...state} {...rest} onClearMarks={() => mark({})} />;
}

/**
 * Two selectors with one value each: a single one that built the pair would return a new object
 * every time, which the store's hook takes for a change.
 */
function useMarks(): Marks {
  const inPoint = useMediaBinStore((state) => state.inPoint);
  const outPoint = useMediaBinStore((state) => state.outPoint);
  return { in: inPoint, out: outPoint };
}

/** The mark that is set last stands. Another one on its wrong side goes: nothing between them could be laid into the cut. */
function mark({ in: inPoint = null, out: outPoint = null }: Marks): void {
  // Two marks at the same second are not reversed, and both stay.
  const isReversed = inPoint !== null && outPoint !== null && outPoint < inPoint;
  // Whichever differs from the store is the new one, so this has to be read before the store is
  // written. With 5 and 8 stored, a new in point of 9 finds the out point unchanged at 8 and drops
  // it. A new out point of 3 drops the in point instead.
  const isOutNew = outPoint !== useMediaBinStore.getState().outPoint;
  useMediaBinStore.setState({
    inPoint: isReversed && isOutNew ? null : inPoint,
    outPoint: isReversed && !isOutNew ? null : outPoint,
  });
}

/**
 * Its key is the id of the clip, so choosing another one starts with fresh state, and the words
 * about one take don't stay beside the next.
 */
function TakeActions({ take, playback }: { take: TakeRecord; playback: PlaybackStore }) {
  const [running, setRunning] = useState<"base" | "save">();
  const [done, setDone] = useState<string>();
  const [problem, setProblem] = useState<string>();

  async function act(which: "base" | "save", action: () => Promise<void>, words: string): Promise<void> {
    // Both buttons share this one state: while either action runs, a press on the other is dropped
    // too.
    if (running) return;
    setRunning(which);
    setProblem(undefined);
    setDone(undefined);
    try {
      await action();
      setDone(words);
    } catch (error) {
      setProblem(messageOf(error));
    } finally {
      // Runs after a failure as well, else the buttons would stay blocked for good.
      setRunning(undefined);
    }
  }

  async function save(): Promise<void> {
    const { video } = playback.getState();
    // Below 2 the element has no data for its current position, so there is nothing to copy. The
    // error is thrown inside `act`, which shows its words like those of any other failure.
    if (!video || video.readyState < 2) throw new Error("There is no picture to save yet.");
    await saveSourceFrame(take, video);
  }

  return (
    <footer>
      <Button
        tone="quiet"
        size="small"
        icon="link"
        data-tip="Lock this take as the visual reference for the next render of this scene"
        waiting={running === "base"}
        onClick={() =>
          act("base", () => baseNextTakeOnSource(take), "The next take will look like this one.")
        }
      >
        {running === "base" ? "Extracting frames…" : "Base next take on this"}
      </Button>
      <Button
        tone="quiet"
        size="small"
        icon="camera"
        data-tip="Save this frame to your Captures library"
        waiting={running === "save"}
        onClick={() => act("save", save, "Saved to Captures.")}
      >
        {running === "save" ? "Saving…" : "Save Frame"}
      </Button>
      {done && <small role="status">{done}</small>}
      {problem && (
        <small role="alert" data-tip={problem}>
          {problem}
        </small>
      )}
    </footer>
  );
}
