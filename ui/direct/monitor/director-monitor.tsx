/*
 * Renders the player of one take and lays the director's tools over it: a button for the review, a
 * button that captures the frame in view, and the words of a failed capture. One playback store is
 * made here and handed to the player, so the effect that pauses and the capture that reads the
 * video element work on the same state. The marks and the open review live in the room's store,
 * while the flash and the error belong to this component.
 */
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { messageOf } from "../../../common/result.ts";
import { effectOf, nameOfTake, playableFile, realPath, type TakeRecord } from "../../../common/takes.ts";
import { Button } from "../../kit/button.tsx";
import { PopoverButton } from "../../kit/popover.tsx";
import { Rating } from "../../kit/rating.tsx";
import { createPlayback } from "../../media/playback.ts";
import { Player } from "../../media/player.tsx";
import { useTakesStore } from "../../stores/takes.ts";
import { useDirectRoom } from "../room-state.ts";
import { reviewTake, wordsToReview } from "../takes/change-takes.ts";
import { markWatched } from "../takes/new-takes.ts";
import { captureMonitorFrame } from "./capture.ts";
import styles from "./monitor.module.css";

/** Plays the take on view. Its marks are the director's own: nothing else reads them. */
export function DirectorMonitor({ take }: { take: TakeRecord }) {
  // The function itself is passed, so React calls it for the initial state and later renders keep
  // that store.
  const [playback] = useState(createPlayback);
  const isPlaying = useStore(playback, (state) => state.isPlaying);
  const marks = useDirectRoom((state) => state.marks);
  const isReviewOpen = useDirectRoom((state) => state.isReviewOpen);
  const [flash, setFlash] = useState(0);
  const [error, setError] = useState<string>();
  // Without a playable file the words for a rehearsal appear and Capture is disabled.
  const path = playableFile(take);

  // The take is heard once, from the review that lies above.
  useEffect(() => {
    if (isReviewOpen) playback.getState().pause();
  }, [playback, isReviewOpen]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a rating makes no other take of it.
  useEffect(() => markWatched(take), [take.id]);

  async function capture(): Promise<void> {
    const { video } = playback.getState();
    // A video reports a width of 0 until its metadata has loaded, and it has no frame to give
    // before that.
    if (!video?.videoWidth) return;
    setError(undefined);
    // The count is the key of the flash below. When it goes from 1 to 2, React mounts a new span
    // instead of keeping the old one. It rises before the frame is saved, so a capture that fails
    // has flashed too.
    setFlash((count) => count + 1);
    try {
      await captureMonitorFrame(video, take);
    } catch (failure) {
      // The click handler discards the promise, so a failure has to end here to reach the
      // director.
      setError(messageOf(failure));
    }
  }

  return (
    <Player
      label={nameOfTake(take)}
      path={path}
      poster={realPath(take.metadata.thumbnailPath)}
      playback={playback}
      autoPlay={!isReviewOpen}
      marks={marks}
      onMark={(next) => useDirectRoom.setState({ marks: next })}
      restsAfter={2}
      stands="top"
    >
      {!path && <p className={styles.rehearsed}>A rehearsal has no picture. ACTION films the scene.</p>}
      {flash > 0 && <span key={flash} className={styles.flash} />}
      <div className={styles.tools} data-place="left">
        <Button
          tone="quiet"
          size="small"
          aria-label={wordsToReview(take)}
          data-tip={wordsToReview(take)}
          onClick={() => reviewTake(take.id)}
        >
          <Rating rating={take.metadata.rating} worded /> {nameOfTake(take)}
          {effectOf(take, useTakesStore.getState().takes)}
        </Button>
      </div>
      <div className={styles.tools}>
        <Button
          tone="quiet"
          size="small"
          icon="camera"
          disabled={!path || isPlaying}
          onClick={() => void capture()}
        >
          Capture
        </Button>
        <PopoverButton
          label="What Capture does"
          icon="info"
          size="small"
          content={() => (
            <p className={styles.help}>
              Pause the video, then hit <b>Capture</b> to grab the current frame and drop it into this scene's
              storyboard bin. Use it as a visual reference or opening frame for your next take: that begins
              with it, until you clear it in Step 3.
            </p>
          )}
        />
      </div>
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
    </Player>
  );
}
