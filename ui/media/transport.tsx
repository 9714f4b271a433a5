import { shownAccelerator } from "../kit/accelerators.ts";
import { IconButton } from "../kit/button.tsx";
import { Icon } from "../kit/icon.tsx";
import { Slider } from "../kit/slider.tsx";
import type { Playback } from "./playback.ts";
import { type Marks, ScrubBar } from "./scrub-bar.tsx";
import { formatTimecode } from "./timecode.ts";
import styles from "./transport.module.css";

/** What it shows and does has the names of a `Playback`: spread one, or what a room's own clock gives. */
export interface TransportProps
  extends Pick<
    Playback,
    | "time"
    | "duration"
    | "isPlaying"
    | "speed"
    | "volume"
    | "toggle"
    | "seek"
    | "step"
    | "shuttle"
    | "hold"
    | "setVolume"
  > {
  marks?: Marks;
  onClearMarks?: () => void;
  disabled?: boolean;
}

/** The controls below a monitor of the cutting room, in timecode. It belongs into something with `data-neutral`. */
export function Transport({
  time,
  duration,
  isPlaying,
  speed,
  volume,
  toggle,
  seek,
  step,
  shuttle,
  hold,
  setVolume,
  marks = {},
  onClearMarks,
  disabled = false,
}: TransportProps) {
  const percent = Math.round(volume * 100);
  const marked = (["in", "out"] as const).filter((side) => marks[side] !== undefined && marks[side] !== null);
  return (
    <div className={styles.place} inert={disabled}>
      <div className={styles.transport}>
        <div className={styles.time}>
          <b>{formatTimecode(time)}</b> / {formatTimecode(duration)}
        </div>
        <div className={styles.scrub}>
          <ScrubBar
            look="cut"
            time={time}
            duration={duration}
            marks={marks}
            shown={formatTimecode}
            onSeek={seek}
            onHold={hold}
          />
        </div>
        <div className={styles.buttons}>
          {speed < 0 && <b>{`${-speed}x`}</b>}
          <IconButton full icon="reverse" label="Reverse (J)" onClick={() => shuttle("j")} />
          <IconButton full icon="frame-back" label="Prev frame (←)" onClick={() => step(-1)} />
          <IconButton
            full
            className={styles.play}
            icon={isPlaying ? "pause" : "play"}
            label="Play/Pause"
            onClick={toggle}
          />
          <IconButton full icon="frame-on" label="Next frame (→)" onClick={() => step(1)} />
          <IconButton full icon="forward" label="Forward (L)" onClick={() => shuttle("l")} />
          {speed > 1 && <b>{`${speed}x`}</b>}
        </div>
        <div className={styles.volume}>
          <Icon name="speaker" size={14} />
          <Slider
            quiet
            aria-label="Volume"
            value={percent}
            step={1}
            onChange={(percent) => setVolume(percent / 100)}
          />
          {`${percent}%`}
        </div>
        <div className={styles.marks}>
          {marked.map((side) => (
            <span key={side}>
              {side === "in" ? "I: " : "O: "}
              <b>{formatTimecode(marks[side]!)}</b>
            </span>
          ))}
          {marked.length > 0 && onClearMarks && (
            <IconButton
              icon="close"
              size="small"
              label={`Clear In/Out (${shownAccelerator("alt+x")})`}
              onClick={onClearMarks}
            />
          )}
        </div>
      </div>
    </div>
  );
}
