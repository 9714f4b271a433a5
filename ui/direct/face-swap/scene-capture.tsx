import { useState } from "react";
import { messageOf } from "../../../common/result.ts";
import { playableFile, type TakeRecord } from "../../../common/takes.ts";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { EmptyState, ErrorBox } from "../../kit/panel.tsx";
import { frameOf } from "../../media/frame-of.ts";
import { createPlayback } from "../../media/playback.ts";
import { Player } from "../../media/player.tsx";
import { keepFrame } from "../keep-frame.ts";
import { TakeChips } from "../takes/take-chips.tsx";
import { cutOutFace, type FramedFace } from "./face-box.ts";
import { FaceDrawing } from "./face-drawing.tsx";
import styles from "./face-swap.module.css";

/** A frame of any take, from which a face is taken. */
export function SceneCapture({
  takes,
  currentId,
  onUse,
}: {
  takes: readonly TakeRecord[];
  currentId: string;
  onUse: (facePath: string, words: string) => void;
}) {
  const [playback] = useState(createPlayback);
  const [video, setVideo] = useState(() => takes.map(playableFile).find(Boolean));
  const [grabbed, setGrabbed] = useState<FramedFace | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [problem, setProblem] = useState<string>();

  function grabSceneCaptureFrame(): void {
    const { video, pause } = playback.getState();
    pause();
    if (video) setGrabbed({ frame: frameOf(video, 0.9), box: null });
  }
  async function takeFaceFromFrame({ frame, box }: FramedFace): Promise<void> {
    setSaving(true);
    setProblem(undefined);
    try {
      const face = await keepFrame(box ? await cutOutFace(frame, box) : frame.imageData);
      onUse(face, box ? "Face crop saved as replacement ✓" : "Frame captured as replacement face ✓");
    } catch (error) {
      setProblem(messageOf(error) || "Save failed");
      setSaving(false);
    }
  }

  return (
    <>
      <div className={styles.preview}>
        {grabbed ? (
          <FaceDrawing
            label="Grabbed frame"
            {...grabbed}
            onDraw={(box) => setGrabbed({ ...grabbed, box })}
            hint="Drag a box around the face (optional — improves accuracy)"
          />
        ) : video ? (
          <Player label="Scene Capture" path={video} playback={playback} controls="row" />
        ) : (
          <EmptyState text="Select a take below to preview it here" />
        )}
        <span className={styles.badge}>
          <Badge>Scene Capture</Badge>
        </span>
      </div>
      <div className={styles.row}>
        {grabbed ? (
          <>
            <Button size="small" waiting={isSaving} onClick={() => void takeFaceFromFrame(grabbed)}>
              {isSaving ? "Saving…" : grabbed.box ? "Use this face crop →" : "Use this frame →"}
            </Button>
            <Button size="small" tone="quiet" onClick={() => setGrabbed(null)}>
              ↩ Retake
            </Button>
            {grabbed.box && (
              <Button size="small" tone="quiet" onClick={() => setGrabbed({ ...grabbed, box: null })}>
                Clear box
              </Button>
            )}
          </>
        ) : (
          <Button size="small" disabled={!video} onClick={grabSceneCaptureFrame}>
            📷 Grab this Frame
          </Button>
        )}
      </div>
      {problem && <ErrorBox message={problem} />}
      <section>
        <small>
          Select a take — it plays in the monitor above. Scrub to a clean frame, then hit "Grab this Frame".
        </small>
        <div className={styles.takes}>
          <TakeChips
            takes={takes}
            chosen={video}
            currentId={currentId}
            onChoose={(file) => {
              setVideo(file);
              setGrabbed(null);
            }}
          />
        </div>
      </section>
    </>
  );
}
