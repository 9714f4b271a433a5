import { type ReactNode, useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { clockTime } from "../../common/words.ts";
import { Button, IconButton } from "../kit/button.tsx";
import { Icon } from "../kit/icon.tsx";
import { isKeyHeld, type Shortcuts, useKeys } from "../kit/keys.ts";
import { localUrl } from "../kit/local-url.ts";
import { canBeSeen } from "./can-be-seen.ts";
import { createPlayback, type Playback, type PlaybackStore } from "./playback.ts";
import styles from "./player.module.css";
import { type Marks, ScrubBar } from "./scrub-bar.tsx";
import { durationOf } from "./sound-file.ts";

export interface PlayerProps {
  /** What assistive tools call it: "Take 3". */
  label: string;
  /** Where the video lies. Another path is another film: it begins anew. */
  path: string | undefined;
  /** To steer it from outside, and to know what it does: `useState(createPlayback)`. */
  playback?: PlaybackStore;
  autoPlay?: boolean;
  /** A picture for the time before the first one of the film, and for a film without a file. */
  poster?: string;
  /** "bar": scrub bar above a row of buttons. "row": both in one slim row. "times": the bar above its two times.
   *  "none" where a `Transport` stands below. */
  controls?: "bar" | "row" | "times" | "none";
  /** A round sign in the middle of the picture shows whether a press plays or pauses. */
  sign?: boolean;
  canMute?: boolean;
  marks?: Marks;
  /** Given, the film can be marked. */
  onMark?: (marks: Marks) => void;
  /** While it plays and the pointer rests for so many seconds, only the film is seen. */
  restsAfter?: number;
  /** Where the picture stands in a place of another shape. */
  stands?: "middle" | "top";
  /** Space, arrows, J K L, Home, End, I and O work wherever the focus is. Not for one of several on a screen. */
  keys?: boolean;
  /** Lies over the picture: buttons, or words while there is no film. */
  children?: ReactNode;
}

/** Fills the place it is given, on neutral black. */
export function Player({
  label,
  path,
  playback: given,
  autoPlay,
  poster,
  controls = "bar",
  sign = false,
  canMute = false,
  marks,
  onMark,
  restsAfter,
  stands = "middle",
  keys = true,
  children,
}: PlayerProps) {
  const [own] = useState(createPlayback);
  const playback = given ?? own;
  const { attach, toggle, seek } = playback.getState();
  const isPlaying = useStore(playback, (state) => state.isPlaying);
  const [failedPath, setFailedPath] = useState<string>();
  const [isResting, wake] = useRest(isPlaying, restsAfter);
  useEffect(() => {
    if (!failedPath) return;
    // Whoever comes back to the window may have plugged in the disk.
    const tryAgain = () => {
      const { video } = playback.getState();
      if (!video?.error) return;
      video.load();
      setFailedPath(undefined);
    };
    window.addEventListener("focus", tryAgain);
    return () => window.removeEventListener("focus", tryAgain);
  }, [failedPath, playback]);
  const isThere = path !== undefined && path !== failedPath;
  /** A browser's own recording doesn't tell it. */
  async function findLength(video: HTMLVideoElement): Promise<void> {
    const isUnknown = () => video.duration === Number.POSITIVE_INFINITY;
    const duration = path && isUnknown() ? await durationOf(path) : 0;
    if (duration && isUnknown() && playback.getState().video === video) playback.setState({ duration });
  }
  useKeys(keys && isThere ? { ...playerKeys(playback), ...markKeys(playback, marks, onMark) } : {});

  return (
    <div
      role="group"
      aria-label={label}
      className={styles.player}
      data-neutral
      data-stands={stands}
      data-controls={controls}
      data-resting={isResting ? "" : undefined}
      onPointerMove={wake}
    >
      <video
        key={path}
        ref={attach}
        src={path && localUrl(path)}
        poster={poster && localUrl(poster)}
        preload="auto"
        autoPlay={autoPlay}
        onClick={isThere ? toggle : undefined}
        onError={() => setFailedPath(path)}
        onLoadedMetadata={({ currentTarget }) => canBeSeen(currentTarget) || setFailedPath(path)}
        onDurationChange={({ currentTarget }) => void findLength(currentTarget)}
      />
      {path !== undefined && path === failedPath && (
        <p className={styles.failed} role="alert">
          This video can’t be played.
        </p>
      )}
      {sign && isThere && (
        <span className={styles.sign} data-playing={isPlaying ? "" : undefined}>
          <Icon name={isPlaying ? "pause" : "play"} size={28} full={!isPlaying} />
        </span>
      )}
      {children}
      {isThere && controls !== "none" && (
        <div className={styles.controls}>
          {controls !== "row" && <PlaybackBar playback={playback} marks={marks} />}
          <div className={styles.row}>
            {controls !== "times" && (
              <IconButton
                icon={isPlaying ? "pause" : "play"}
                label={isPlaying ? "Pause" : "Play"}
                onClick={toggle}
              />
            )}
            <Time playback={playback} of={controls === "bar" ? "both" : "time"} />
            {controls === "bar" && (
              <MarkButtons playback={playback} marks={marks} onMark={onMark} onSeek={seek} />
            )}
            {controls === "row" && <PlaybackBar playback={playback} marks={marks} />}
            {controls === "times" && <span className={styles.between} />}
            {controls !== "bar" && <Time playback={playback} of="duration" />}
            {canMute && <MuteButton playback={playback} />}
          </div>
        </div>
      )}
    </div>
  );
}

/** What a player does by key, for a screen that has several films or keys of its own. */
export function playerKeys(playback: {
  getState(): Pick<Playback, "toggle" | "step" | "shuttle" | "seek" | "duration">;
}): Shortcuts {
  const { toggle, step, shuttle, seek } = playback.getState();
  const frameOr = (key: "j" | "l", frames: number) => () => (isKeyHeld("k") ? step(frames) : shuttle(key));
  return {
    space: ({ repeat }) => repeat || toggle(),
    arrowleft: () => step(-1),
    arrowright: () => step(1),
    j: frameOr("j", -1),
    k: () => shuttle("k"),
    l: frameOr("l", 1),
    home: () => seek(0),
    end: () => seek(playback.getState().duration),
  };
}

export function markKeys(
  playback: PlaybackStore,
  marks: Marks | undefined,
  onMark: ((marks: Marks) => void) | undefined,
): Shortcuts {
  if (!onMark) return {};
  const { seek } = playback.getState();
  const now = () => playback.getState().time;
  return {
    i: () => onMark({ ...marks, in: now() }),
    o: () => onMark({ ...marks, out: now() }),
    "alt+x": () => onMark({}),
    "alt+i": () => onMark({ ...marks, in: null }),
    "alt+o": () => onMark({ ...marks, out: null }),
    "shift+i": () => seek(marks?.in ?? now()),
    "shift+o": () => seek(marks?.out ?? now()),
  };
}

function PlaybackBar({ playback, marks }: { playback: PlaybackStore; marks?: Marks }) {
  const { time, duration, seek, hold } = useStore(playback);
  return <ScrubBar time={time} duration={duration} marks={marks} onSeek={seek} onHold={hold} />;
}

function Time({ playback, of }: { playback: PlaybackStore; of: "time" | "duration" | "both" }) {
  const time = useStore(playback, (state) => clockTime(state.time));
  const duration = useStore(playback, (state) => clockTime(state.duration));
  const speed = useStore(playback, (state) => state.speed);
  return (
    <span className={styles.time}>
      {of !== "duration" && time}
      {of === "both" && " / "}
      {of !== "time" && <span>{duration}</span>}
      {of !== "duration" && speed !== 1 && <b>{` ${speed}x`}</b>}
    </span>
  );
}

function MarkButtons({
  playback,
  marks = {},
  onMark,
  onSeek,
}: {
  playback: PlaybackStore;
  marks?: Marks;
  onMark?: (marks: Marks) => void;
  onSeek: (seconds: number) => void;
}) {
  const mark = (side: "in" | "out") => () => onMark?.({ ...marks, [side]: playback.getState().time });
  const caption = (side: "in" | "out") => {
    const seconds = marks[side];
    if (seconds === undefined || seconds === null) return null;
    return (
      <button type="button" className={styles.mark} data-side={side} onClick={() => onSeek(seconds)}>
        {`${side === "in" ? "In" : "Out"}: ${clockTime(seconds)}`}
      </button>
    );
  };
  return (
    <>
      {caption("in")}
      <span className={styles.between} />
      {caption("out")}
      {onMark && (
        <>
          <Button tone="quiet" size="small" data-tip="Mark In (I)" onClick={mark("in")}>
            In
          </Button>
          <Button tone="quiet" size="small" data-tip="Mark Out (O)" onClick={mark("out")}>
            Out
          </Button>
          {Object.values(marks).some((seconds) => seconds !== undefined && seconds !== null) && (
            <Button tone="quiet" size="small" data-tip="Clear In/Out" onClick={() => onMark({})}>
              Clear
            </Button>
          )}
        </>
      )}
    </>
  );
}

function MuteButton({ playback }: { playback: PlaybackStore }) {
  const isMuted = useStore(playback, (state) => state.isMuted);
  return (
    <IconButton
      icon={isMuted ? "speaker-off" : "speaker"}
      label={isMuted ? "Unmute" : "Mute"}
      onClick={() => playback.getState().setMuted(!isMuted)}
    />
  );
}

/** Whether the pointer has rested for a while over a film that plays, and what to call when it moves. */
function useRest(isPlaying: boolean, seconds: number | undefined): [boolean, () => void] {
  const [isResting, setResting] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const wake = () => {
    clearTimeout(timer.current);
    setResting(false);
    if (seconds) timer.current = setTimeout(() => setResting(true), seconds * 1000);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: what begins or ends begins with its controls in sight.
  useEffect(() => {
    wake();
    return () => clearTimeout(timer.current);
  }, [isPlaying, seconds]);
  return [isPlaying && isResting, wake];
}
