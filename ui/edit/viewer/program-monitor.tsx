/*
 * Shows the cut with its title, export button and transport. The playhead and the clips live in
 * the timeline and program stores, and two paths lead from there to the screen. React draws the
 * frame around the picture and looks only at which clip lies under the playhead. The picture
 * itself is fed past React: an effect listens to both stores and passes each change on to
 * `openCutPicture`, which reports back through `tell` when a file can't be played.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { endOf, type PlayedClip } from "../../../common/edit/played-cut.ts";
import { Button } from "../../kit/button.tsx";
import { EmptyMonitor } from "../../look/empty-monitor.tsx";
import { Transport } from "../../media/transport.tsx";
import { useExportStore } from "../../stores/export.ts";
import { allClips } from "../../stores/timeline/sequences.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { useProgram, useProgramKeys } from "../program.ts";
import { openCutPicture } from "./cut-picture.ts";
import { useSourceTitle } from "./source-title.ts";
import styles from "./viewer.module.css";

/** Plays the cut: what is seen and heard here is the film. */
export function ProgramMonitor() {
  useEffect(() => useProgram.getState().enter(), []);
  useProgramKeys();
  const sequenceId = useTimelineStore((state) => state.activeSequenceId);
  const sequenceName = useTimelineStore((state) => state.getActiveSequence()?.name);
  const { clips } = useProgram((state) => state.cut);
  // Neither the playhead itself nor the sequence: both change with every movement of the hand.
  const place = useTimelineStore(({ playheadPosition: now }) =>
    clips.findIndex((clip) => clip.at <= now && now < endOf(clip)),
  );
  // In a gap, or past the last clip, `findIndex` gives -1 and `clip` is undefined: the title and
  // the words for an empty monitor depend on that. A clip that runs from 2 to 4 owns second 2 but
  // not second 4, so at a cut the later clip counts.
  const clip = clips[place];
  const title = useSourceTitle(useMemo(() => clip && sourceOf(clip), [clip]));
  // Not playing is not enough: backwards, the film runs with `isPlaying` false and a speed below
  // 0. Without the second condition the words for an empty monitor would flash up in each gap on
  // the way.
  const rests = useProgram(({ isPlaying, speed }) => !isPlaying && speed === 1);
  const [isBroken, setBroken] = useState(false);

  return (
    <section className={styles.monitor} data-shows="program" data-neutral aria-label="Program">
      <header>
        <span className={styles.tag}>PROGRAM</span>
        {title && <b>{title}</b>}
        <span className={styles.sequence}>{sequenceName}</span>
        <Button
          tone="quiet"
          size="small"
          icon="share"
          data-tip="Export Sequence"
          disabled={!sequenceId}
          onClick={() => sequenceId && useExportStore.getState().openDialog(sequenceId)}
        >
          Export
        </Button>
      </header>
      <div className={styles.picture}>
        <CutPicture tell={setBroken} />
        {isBroken && (
          <p className={styles.failed} role="alert">
            This video can’t be played.
          </p>
        )}
        {!clip && rests && (
          <div className={styles.words}>
            <EmptyMonitor title="Program Monitor">
              {sequenceId && clips.length === 0
                ? "Add clips to the timeline to preview"
                : "No clip at playhead position"}
            </EmptyMonitor>
          </div>
        )}
      </div>
      <ProgramTransport />
    </section>
  );
}

/**
 * Reads the store without subscribing to it, so it is asked again only when the memo above sees
 * another clip object. Without an active sequence, or with a clip that is not in it, there is no
 * source and so no title.
 */
function sourceOf({ clipId }: PlayedClip): string | undefined {
  const sequence = useTimelineStore.getState().getActiveSequence();
  return sequence && allClips(sequence).find(({ id }) => id === clipId)?.sourceId;
}

/**
 * One picture lasts as long as `tell` stays the same function. A function made anew at each render
 * would close all players and open them again, so pass a stable one such as a state setter.
 */
function CutPicture({ tell }: { tell: (isBroken: boolean) => void }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const picture = openCutPicture(place.current!, tell);
    const follow = () => {
      const { cut, isPlaying, isHeld, speed } = useProgram.getState();
      const { playheadPosition } = useTimelineStore.getState();
      // Stopped at speed 1 this gives 0, backwards at -2 it gives -2 although `isPlaying` is
      // false, and a hold gives 0 in either case.
      const runs = !isHeld && (isPlaying || speed < 0);
      picture.show(cut.clips, playheadPosition, runs ? speed : 0);
    };
    // Subscriptions speak up only at the next change, so the first picture has to be asked for
    // here.
    follow();
    const stops = [useProgram.subscribe(follow), useTimelineStore.subscribe(follow)];
    // The subscriptions end first, so that no change in a store can reach a picture that is
    // already closed.
    return () => {
      for (const stop of stops) stop();
      picture.close();
    };
  }, [tell]);
  return <div ref={place} className={styles.players} />;
}

/** The only part of the monitor that is drawn anew with every frame. */
function ProgramTransport() {
  const program = useProgram();
  const time = useTimelineStore((state) => state.playheadPosition);
  return <Transport {...program} time={time} disabled={program.duration === 0} />;
}
