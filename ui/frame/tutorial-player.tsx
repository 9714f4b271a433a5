import { type MouseEvent, useEffect, useRef, useState } from "react";
import { tutorials } from "../../common/tutorials.ts";
import { clockTime } from "../../common/words.ts";
import { bridge } from "../bridge.ts";
import { IconButton } from "../kit/button.tsx";
import { Icon } from "../kit/icon.tsx";
import { localUrl } from "../kit/local-url.ts";
import { Modal } from "../kit/modal.tsx";
import { Spinner } from "../kit/spinner.tsx";
import styles from "./tutorial.module.css";

const controlsStay = 3000;

export function TutorialPlayer({ videoId, onClose }: { videoId: string; onClose: () => void }) {
  const tutorial = tutorials.find((each) => each.id === videoId) ?? tutorials[0];
  const video = useRef<HTMLVideoElement>(null);
  const path = useTutorialPath(videoId);
  const [isPlaying, setPlaying] = useState(false);
  const [isMuted, setMuted] = useState(false);
  const [time, setTime] = useState(0);
  const [duration, setDuration] = useState(0);
  const [isExpanded, setExpanded] = useState(false);
  const [isResting, showControls] = useRest(isExpanded);

  function togglePlay(): void {
    if (!video.current) return;
    // Refused playback simply stays paused.
    if (video.current.paused) video.current.play().catch(() => {});
    else video.current.pause();
  }

  function seek(event: MouseEvent<HTMLElement>): void {
    const bar = event.currentTarget.getBoundingClientRect();
    if (duration) video.current!.currentTime = ((event.clientX - bar.left) / bar.width) * duration;
  }

  return (
    <Modal
      label={`Tutorial: ${tutorial.title}`}
      place={isExpanded ? "fill" : "centre"}
      width={isExpanded ? "100%" : "min(440px, 96vw)"}
      onClose={onClose}
      onKey={(event) => {
        if (event.key !== " ") return;
        event.preventDefault();
        togglePlay();
      }}
    >
      <div
        className={styles.player}
        data-expanded={isExpanded ? "" : undefined}
        data-resting={isExpanded && isResting ? "" : undefined}
        onMouseMove={showControls}
      >
        <header className={styles.header}>
          <div>
            <small>Tutorial</small>
            <h2>{tutorial.title}</h2>
          </div>
          <IconButton
            icon={isExpanded ? "shrink" : "expand"}
            label={isExpanded ? "Minimize" : "Expand"}
            onClick={() => setExpanded(!isExpanded)}
          />
          <IconButton icon="close" label="Close (Esc)" onClick={onClose} />
        </header>
        <div className={styles.picture} onClick={togglePlay}>
          {path && (
            <video
              ref={video}
              src={localUrl(path)}
              autoPlay
              muted={isMuted}
              onPlay={() => setPlaying(true)}
              onPause={() => setPlaying(false)}
              onEnded={() => setPlaying(false)}
              onTimeUpdate={(event) => setTime(event.currentTarget.currentTime)}
              onDurationChange={(event) => setDuration(event.currentTarget.duration)}
            />
          )}
          {path && !isPlaying && (
            <span className={styles.bigPlay}>
              <Icon name="play" size={32} />
            </span>
          )}
          {path === null && (
            <p className={styles.missing}>
              <b>Tutorial video not found</b>
              Make sure the app has been built or the video is in resources/tutorials/
            </p>
          )}
          {path === undefined && (
            <p className={styles.missing}>
              <Spinner size={24} />
              Loading…
            </p>
          )}
          {path && (
            <div className={styles.controls} onClick={(event) => event.stopPropagation()}>
              <div className={styles.bar} onClick={seek}>
                <i style={{ width: `${duration ? (time / duration) * 100 : 0}%` }} />
              </div>
              <IconButton
                icon={isPlaying ? "pause" : "play"}
                label={isPlaying ? "Pause" : "Play"}
                onClick={togglePlay}
              />
              <span className={styles.time}>{`${clockTime(time)} / ${clockTime(duration)}`}</span>
              <IconButton
                icon="speaker"
                label={isMuted ? "Unmute" : "Mute"}
                aria-pressed={isMuted}
                onClick={() => setMuted(!isMuted)}
              />
            </div>
          )}
        </div>
        {!isExpanded && <p className={styles.description}>{tutorial.description}</p>}
      </div>
    </Modal>
  );
}

/** Undefined until it is known, null when there is no such video. */
function useTutorialPath(videoId: string): string | null | undefined {
  const [path, setPath] = useState<string | null>();
  useEffect(() => {
    let isWanted = true;
    const answer = bridge()?.tutorialGetVideoPath(videoId) ?? Promise.reject();
    answer
      .then((video) => (video.success ? video.path : null))
      .catch(() => null)
      .then((path) => isWanted && setPath(path));
    return () => {
      isWanted = false;
    };
  }, [videoId]);
  return path;
}

/** Whether the pointer has rested for a while after it was moved, and what to call when it moves. Another view
 *  begins with its controls in sight. */
function useRest(view: unknown): [boolean, () => void] {
  const [isResting, setResting] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every view begins anew.
  useEffect(() => {
    setResting(false);
    return () => clearTimeout(timer.current);
  }, [view]);
  return [
    isResting,
    () => {
      clearTimeout(timer.current);
      setResting(false);
      timer.current = setTimeout(() => setResting(true), controlsStay);
    },
  ];
}
