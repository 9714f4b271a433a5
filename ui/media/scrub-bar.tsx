import { type CSSProperties, useEffect, useRef, useState } from "react";
import { clockTime } from "../../common/words.ts";
import styles from "./scrub-bar.module.css";

/** Seconds; what isn't set is missing. */
export interface Marks {
  in?: number | null;
  out?: number | null;
}

export interface ScrubBarProps {
  /** Seconds. */
  time: number;
  duration: number;
  /** While the hand moves, and when a mark is pressed. */
  onSeek: (seconds: number) => void;
  /** When the hand takes hold of the bar, and when it lets go. */
  onHold?: (isHeld: boolean) => void;
  marks?: Marks;
  /** "watch" fills what was seen; "cut" shows where one is, and the marked part in gold. */
  look?: "watch" | "cut";
  /** How its times read. */
  shown?: (seconds: number) => string;
}

/** Where one is in a film. It is dragged, pressed anywhere, and moved by the arrow keys once the Tab key reached it. */
export function ScrubBar({
  time,
  duration,
  onSeek,
  onHold,
  marks,
  look = "watch",
  shown = clockTime,
}: ScrubBarProps) {
  const [isHeld, setHeld] = useState(false);
  const share = (seconds: number) => (duration > 0 ? Math.min(Math.max(seconds / duration, 0), 1) : 0);

  const letGo = useRef<() => void>(undefined);
  useEffect(() => () => letGo.current?.(), []);

  function hold(): void {
    letGo.current?.();
    // The hand may let go anywhere in the window.
    const release = new AbortController();
    letGo.current = () => {
      release.abort();
      letGo.current = undefined;
      setHeld(false);
      onHold?.(false);
    };
    for (const end of ["pointerup", "pointercancel", "blur"]) {
      window.addEventListener(end, letGo.current, { signal: release.signal });
    }
    setHeld(true);
    onHold?.(true);
  }

  const from = marks?.in ?? undefined;
  const to = marks?.out ?? undefined;
  return (
    <div
      className={styles.bar}
      data-look={look}
      data-held={isHeld ? "" : undefined}
      style={{ "--at": share(time) } as CSSProperties}
    >
      {duration > 0 && from !== undefined && to !== undefined && from < to && (
        <i className={styles.band} style={{ left: percent(share(from)), right: percent(1 - share(to)) }} />
      )}
      <input
        type="range"
        aria-label="Position"
        aria-valuetext={`${shown(time)} of ${shown(duration)}`}
        min={0}
        max={duration || 100}
        step="any"
        value={duration ? time : 0}
        onPointerDown={(event) => event.button === 0 && hold()}
        onChange={(event) => onSeek(event.target.valueAsNumber)}
      />
      <i className={styles.knob} />
      {duration > 0 &&
        (["in", "out"] as const).map((side) => {
          const seconds = marks?.[side];
          if (seconds === undefined || seconds === null) return null;
          const name = side === "in" ? "In" : "Out";
          return (
            <button
              key={side}
              type="button"
              className={styles.mark}
              data-side={side}
              style={{ left: percent(share(seconds)) }}
              aria-label={`${name}: ${shown(seconds)}`}
              data-tip={`${name}: ${shown(seconds)}`}
              onClick={() => onSeek(seconds)}
            />
          );
        })}
      {isHeld && <output className={styles.time}>{shown(time)}</output>}
    </div>
  );
}

const percent = (share: number) => `${share * 100}%`;
