import { nameOfTake, playableFile, type TakeRecord } from "../../../common/takes.ts";
import { Button } from "../../kit/button.tsx";
import { Signs } from "../../kit/signs.tsx";
import { frameOf } from "../../media/frame-of.ts";
import type { PlaybackStore } from "../../media/playback.ts";
import { Player } from "../../media/player.tsx";
import type { FramedFace } from "./face-box.ts";
import { FaceBoxThumbnail, FaceDrawing } from "./face-drawing.tsx";
import styles from "./face-swap.module.css";

/** The take, and the face in it that is to go. */
export function TargetFace({
  take,
  playback,
  target,
  onChange,
}: {
  take: TakeRecord;
  playback: PlaybackStore;
  target: FramedFace | null;
  onChange: (target: FramedFace | null) => void;
}) {
  const file = playableFile(take);
  function captureFaceSwapFrame(): void {
    const { video, pause } = playback.getState();
    pause();
    if (video) onChange({ frame: frameOf(video, 0.9), box: null });
  }
  return (
    <>
      <div className={styles.preview}>
        {target ? (
          <FaceDrawing
            label="Captured frame"
            {...target}
            onDraw={(box) => onChange({ ...target, box })}
            hint="Drag a box around the face to swap"
            caption="Drag to redraw"
          />
        ) : (
          <Player label={nameOfTake(take)} path={file} playback={playback} controls="row" />
        )}
      </div>
      <div className={styles.row}>
        {target ? (
          <Button size="small" tone="quiet" onClick={() => onChange(null)}>
            ↩ Change Frame
          </Button>
        ) : (
          <>
            Step 1:
            <Button size="small" disabled={!file} onClick={captureFaceSwapFrame}>
              📷 Capture Frame
            </Button>
          </>
        )}
      </div>
      <section>
        <h3>Step 1 — Draw a box around the face to swap</h3>
        {target?.box ? (
          <div className={styles.row}>
            <FaceBoxThumbnail frame={target.frame} box={target.box} />
            Face selected <Signs>✓</Signs>
            <Button size="small" tone="quiet" onClick={() => onChange({ ...target, box: null })}>
              Redraw
            </Button>
          </div>
        ) : (
          <small>
            {target
              ? "Click and drag a box around the face in the frame above"
              : "Capture a frame above first"}
          </small>
        )}
      </section>
    </>
  );
}
