import { type CSSProperties, memo } from "react";
import type { Clip, TrackType } from "../../../common/edit/timeline.ts";
import { Icon } from "../../kit/icon.tsx";
import { Signs } from "../../kit/signs.tsx";
import { ClipFilmstrip, ClipWaveform } from "../../media/clip-media.tsx";
import { useTimelineStore } from "../../stores/timeline.ts";
import styles from "./clip.module.css";
import { colorLabels, transitions } from "./clip-marks.ts";
import type { ClipSource } from "./sources.ts";
import { useTimelineView } from "./view.ts";

export type ClipContent = "nothing" | "pictures" | "loudness" | "name" | "name in sight";

export function contentFor(width: number): ClipContent {
  if (width < 72) return width > 60 ? "loudness" : width > 40 ? "pictures" : "nothing";
  return width > 600 ? "name in sight" : "name";
}

export interface TimelineClipProps extends ClipSource {
  clip: Clip;
  trackType: TrackType;
  /** Pixels of the lane while its track is unfolded. */
  openHeight: number | null;
  /** The most that finds room on its width. Of the shortest its colour is left, and the cut. */
  fits: ClipContent;
  /** The zoom its pictures are made for. */
  restedZoom: number;
  isSelected: boolean;
  /** The clip at the other end of its link is selected. */
  isPartner: boolean;
  isHeld: boolean;
}

/** One block on a lane. It knows its seconds and the timeline its pixels for a second, so that a zoom changes one value
 *  for all of them. The names of its zones say what a pointer can do there: they are made for the clip under it, or
 *  thousands of them would slow down every zoom. */
export const TimelineClip = memo(function TimelineClip({
  clip,
  trackType,
  label,
  filePath,
  isGone,
  openHeight,
  fits,
  restedZoom,
  isSelected,
  isPartner,
  isHeld,
}: TimelineClipProps) {
  const { volume = 100, transitionIn, colorLabel } = clip;
  const partnerId = clip.linkedAudioClipId ?? clip.linkedVideoClipId;
  const isPointed = useTimelineView((view) => view.pointedClipId === clip.id);
  const isNear = useTimelineView((view) => partnerId !== undefined && view.pointedClipId === partnerId);
  const isTrimming = useTimelineStore((state) => state.activeTool === "trim");
  const isOpen = openHeight !== null;
  const hasName = fits.startsWith("name");
  const isSound = trackType === "audio";
  const hasPictures = isOpen && filePath !== null && (isSound || fits !== "nothing");
  return (
    <div
      className={styles.clip}
      data-clip={clip.id}
      data-open={isOpen ? trackType : undefined}
      data-sound={isSound || undefined}
      data-fits={fits}
      data-selected={isSelected || undefined}
      data-partner={isPartner || undefined}
      data-near={isNear || undefined}
      data-held={isHeld || undefined}
      data-off={clip.isDisabled || isGone || undefined}
      data-nested={clip.sourceType === "nested_sequence" || undefined}
      data-tip={
        isGone
          ? "The file of this clip is gone."
          : clip.sourceType === "nested_sequence"
            ? "Double-click to open sequence"
            : undefined
      }
      style={
        { "--clip-in": clip.timelineIn, "--clip-for": clip.timelineOut - clip.timelineIn } as CSSProperties
      }
    >
      {hasName && (
        <b className={styles.name}>
          {(isSelected || isPartner) && partnerId && <Icon name="link" />}
          <Signs>{isGone ? `${label} · file is gone` : label}</Signs>
        </b>
      )}
      {hasPictures && (
        <ClipMedia
          clip={clip}
          filePath={filePath}
          isSound={isSound}
          height={openHeight}
          zoom={restedZoom}
          isHeld={isHeld}
        />
      )}
      {isSound && (isOpen || isPointed) && (
        <i
          className={styles.loudness}
          data-zone="volume"
          data-tip={`Volume: ${volume}%`}
          style={{ bottom: `${volume / 2}%` }}
        />
      )}
      {isSound && isOpen && (hasName || fits === "loudness") && (
        <span className={styles.percent} data-set={volume !== 100 || undefined}>{`${volume}%`}</span>
      )}
      {isSound && (clip.fadeIn > 0 || isPointed) && <Fade side="in" seconds={clip.fadeIn} />}
      {isSound && (clip.fadeOut > 0 || isPointed) && <Fade side="out" seconds={clip.fadeOut} />}
      {(isPointed || isSelected || isTrimming) && (
        <>
          <i className={styles.grip} data-zone="trim-left" />
          <i className={styles.grip} data-zone="trim-right" />
        </>
      )}
      {colorLabel && <i className={styles.colour} style={{ background: colorLabels[colorLabel] }} />}
      {transitionIn && !isSound && (
        <i
          className={styles.blend}
          data-type={transitionIn.type}
          style={{ "--seconds": transitionIn.duration } as CSSProperties}
        >
          <Icon {...transitions[transitionIn.type]} size={12} />
        </i>
      )}
    </div>
  );
});

function Fade({ side, seconds }: { side: "in" | "out"; seconds: number }) {
  return (
    <i
      className={styles.fade}
      data-zone={`fade-${side}`}
      data-set={seconds > 0 || undefined}
      data-tip={`Fade ${side === "in" ? "In" : "Out"}: ${seconds.toFixed(2)}s`}
      style={{ "--seconds": seconds } as CSSProperties}
    />
  );
}

interface ClipMediaProps {
  clip: Clip;
  filePath: string;
  isSound: boolean;
  height: number;
  zoom: number;
  isHeld: boolean;
}

/** Its pictures, or how loud it is. While a hand trims the clip the old ones stretch. */
const ClipMedia = memo(
  function ClipMedia({ clip, filePath, isSound, height, zoom }: ClipMediaProps) {
    const length = clip.timelineOut - clip.timelineIn;
    const { sourceIn } = clip;
    const stretch = { filePath, sourceIn, sourceOut: sourceIn + length, width: length * zoom };
    return (
      <span className={styles.media} data-flipped={clip.flipped || undefined}>
        {isSound ? <ClipWaveform {...stretch} height={height - 19} /> : <ClipFilmstrip {...stretch} />}
      </span>
    );
  },
  (drawn, now) =>
    now.isHeld ||
    (drawn.clip === now.clip &&
      drawn.filePath === now.filePath &&
      drawn.height === now.height &&
      drawn.zoom === now.zoom),
);
