import { memo } from "react";
import type { Track } from "../../../common/edit/timeline.ts";
import { IconButton } from "../../kit/button.tsx";
import { Slider } from "../../kit/slider.tsx";
import { useTimelineStore } from "../../stores/timeline.ts";
import { oneStepEach, recorded } from "./steps.ts";
import styles from "./timeline.module.css";
import { foldTrack } from "./view.ts";

const timeline = useTimelineStore.getState;

export const TimelineTrackHeader = memo(function TimelineTrackHeader({
  track,
  height,
  isExpanded,
}: {
  track: Track;
  height: number;
  isExpanded: boolean;
}) {
  const { id, name, type, isLocked, isMuted, isSoloed, isVisible, volume = 100 } = track;
  const fold = () => foldTrack(id);
  return (
    <header
      className={styles.head}
      data-off={isVisible === false || undefined}
      data-folded={!isExpanded || undefined}
      onDoubleClick={(event) => (event.target as Element).closest("button, input") || fold()}
    >
      <IconButton
        icon={isExpanded ? "chevron-down" : "chevron-right"}
        label={isExpanded ? "Collapse track" : "Expand track"}
        onClick={fold}
      />
      <b>{name}</b>
      {type === "video" ? (
        <IconButton
          icon={isVisible === false ? "eye-off" : "eye"}
          label={isVisible === false ? "Show track" : "Hide track"}
          onClick={() => recorded(() => timeline().toggleTrackVisibility(id))}
        />
      ) : (
        <>
          <Flag letter="M" label="Mute track" isOn={isMuted} onPress={() => timeline().toggleTrackMute(id)} />
          <Flag
            letter="S"
            label="Solo track"
            isOn={isSoloed}
            onPress={() => timeline().toggleTrackSolo(id)}
          />
        </>
      )}
      <IconButton
        ref={lightsUp(id)}
        icon={isLocked ? "lock" : "unlock"}
        label={isLocked ? "Unlock track" : "Lock track"}
        aria-pressed={isLocked}
        onClick={() => recorded(() => timeline().toggleTrackLock(id))}
      />
      {type === "audio" && height >= 40 && (
        <span className={styles.level} data-tip={`Volume: ${volume}%`}>
          <Slider
            quiet
            aria-label={`Volume of ${name}`}
            value={volume}
            step={1}
            {...oneStepEach((percent: number) => timeline().setTrackVolume(id, percent))}
          />
          {volume}
        </span>
      )}
      <i className={styles.edge} data-zone="track-height" data-track={id} />
    </header>
  );
});

/** When a lock forbids something, one sees which it is. */
function lightsUp(trackId: string) {
  return (lock: HTMLElement | null) =>
    useTimelineStore.subscribe((now, before) => {
      if (now.litLock === before.litLock || now.litLock?.trackId !== trackId) return;
      lock?.animate([{ color: "var(--on-gold)", background: "var(--gold)", scale: "1.25" }, {}], 700);
    });
}

function Flag(props: { letter: string; label: string; isOn: boolean; onPress: () => void }) {
  return (
    <button
      type="button"
      className={styles.flag}
      aria-label={props.label}
      aria-pressed={props.isOn}
      data-tip={props.label}
      onClick={() => recorded(props.onPress)}
    >
      {props.letter}
    </button>
  );
}
