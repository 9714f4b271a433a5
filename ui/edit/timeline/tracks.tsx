import { type CSSProperties, Fragment, useLayoutEffect, useState } from "react";
import type { Track } from "../../../common/edit/timeline.ts";
import { Icon } from "../../kit/icon.tsx";
import { useTimelineStore } from "../../stores/timeline.ts";
import { ClipContextMenu, type OpenClipMenu } from "./clip-menu.tsx";
import { Lane } from "./lane.tsx";
import { extentOf, headWidth, trackHeight } from "./measures.ts";
import { PlayheadLine } from "./playhead.tsx";
import { clipAt, lightLockOf, pointAt, pressTimeline, razorAt } from "./pointer.ts";
import { Ruler } from "./ruler.tsx";
import { ScrollThumb } from "./scroll-thumb.tsx";
import { useClipSources } from "./sources.ts";
import styles from "./timeline.module.css";
import { clipColorForTrack } from "./track-colours.ts";
import { TimelineTrackHeader } from "./track-header.tsx";
import { scrollAsWide, scrollsTimeline, useTimelineView, useTrackFolds } from "./view.ts";

/** Heads, ruler and lanes scroll as one: what follows another's scrolling trembles. */
export function Tracks() {
  const sequence = useTimelineStore((state) => state.getActiveSequence());
  const extent = useTimelineStore((state) => extentOf(state.getActiveSequence(), state.playheadPosition));
  const zoom = useTimelineStore((state) => state.zoom);
  const tool = useTimelineStore((state) => state.activeTool);
  const { expandedTracks, heights } = useTrackFolds();
  const sourceOf = useClipSources();
  const [menu, setMenu] = useState<OpenClipMenu>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: both make the lanes wider.
  useLayoutEffect(scrollAsWide, [zoom, extent]);
  const tracks = sequence?.tracks ?? [];

  return (
    <div className={styles.body} data-tool={tool}>
      <div
        ref={scrollsTimeline}
        className={styles.scroller}
        onPointerDown={pressTimeline}
        onPointerOver={pointAt}
        onDoubleClick={({ target }) => {
          const clip = clipAt(target);
          if (clip?.sourceType === "nested_sequence")
            useTimelineStore.getState().setActiveSequence(clip.sourceId);
        }}
        onContextMenu={(event) => {
          const clip = clipAt(event.target);
          if (!clip) return;
          event.preventDefault();
          if (!lightLockOf(clip)) setMenu({ x: event.clientX, y: event.clientY, clipId: clip.id });
        }}
      >
        <div className={styles.sheet} style={{ width: headWidth + extent * zoom }}>
          <div className={styles.top}>
            <div className={styles.blank} />
            <Ruler extent={extent} />
          </div>
          {tracks.map((track, index) => {
            const { id, type } = track;
            const isExpanded = expandedTracks.has(id);
            const height = trackHeight(track, isExpanded, heights[id]);
            const { clip, fill, wave } = clipColorForTrack(id);
            return (
              <Fragment key={id}>
                {type === "audio" && tracks[index - 1]?.type !== "audio" && (
                  <div className={styles.between} />
                )}
                <div
                  className={styles.row}
                  data-type={type}
                  style={
                    {
                      "--high": `${height}px`,
                      "--clip": clip,
                      "--fill": fill,
                      "--wave": wave,
                    } as CSSProperties
                  }
                >
                  <TimelineTrackHeader track={track} height={height} isExpanded={isExpanded} />
                  <Lane
                    track={track}
                    height={height}
                    isExpanded={isExpanded}
                    hint={isEmpty(tracks, type) ? hints[id] : undefined}
                    sourceOf={sourceOf}
                  />
                </div>
              </Fragment>
            );
          })}
          <div className={styles.over} style={{ "--px": zoom } as CSSProperties}>
            <PlayheadLine />
            <SnapLine />
          </div>
          {tool === "blade" && <BladeLine />}
        </div>
      </div>
      <ScrollThumb />
      {menu && <ClipContextMenu {...menu} onClose={() => setMenu(undefined)} />}
    </div>
  );
}

/** What belongs on the lanes of a sequence in which none of it lies yet. */
const hints: Record<string, string> = { v1: "Drag takes here", a2: "Drag music here" };

/** Whether no pictures lie in it yet, or no sounds. */
function isEmpty(tracks: readonly Track[], kind: Track["type"]): boolean {
  return tracks.every(({ type, clips }) => type !== kind || clips.length === 0);
}

function SnapLine() {
  const at = useTimelineView((view) => view.snapLine);
  return at !== null && <i className={styles.snapLine} style={{ "--at": at } as CSSProperties} />;
}

function BladeLine() {
  return (
    <i ref={followPointerOver} className={styles.bladeLine}>
      <Icon name="blade" size={14} />
    </i>
  );
}

/** Past React: it moves with every move of the hand. */
function followPointerOver(line: HTMLElement | null): (() => void) | undefined {
  const sheet = line?.parentElement;
  if (!line || !sheet) return;
  const following = new AbortController();
  const { signal } = following;
  const move = ({ clientX, target }: MouseEvent) => {
    const isOverTracks = (target as Element).closest("[data-lane], [data-zone=ruler]") !== null;
    line.hidden = !isOverTracks;
    line.style.left = `${headWidth + razorAt(clientX) * useTimelineStore.getState().zoom}px`;
  };
  line.hidden = true;
  sheet.addEventListener("pointermove", move, { signal });
  sheet.addEventListener("pointerleave", () => Object.assign(line, { hidden: true }), { signal });
  return () => following.abort();
}
