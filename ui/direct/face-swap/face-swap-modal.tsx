import { useEffect, useEffectEvent, useState } from "react";
import { useStore } from "zustand";
import { markupMultiplier, providerCostTable } from "../../../common/prices.ts";
import { playableFile, type TakeRecord } from "../../../common/takes.ts";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Rehearsal } from "../../kit/rehearsal.tsx";
import { Notice } from "../../kit/toast.tsx";
import { createPlayback } from "../../media/playback.ts";
import { useMarkup } from "../../stores/markup.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { BeforeRendering } from "./before-rendering.tsx";
import type { FramedFace } from "./face-box.ts";
import styles from "./face-swap.module.css";
import { ReplacementFace } from "./replacement-face.tsx";
import { SceneCapture } from "./scene-capture.tsx";
import { applyFaceSwap, type SwapState, useFaceSwaps } from "./swaps.ts";
import { TargetFace } from "./target-face.tsx";

export interface FaceSwapModalProps {
  /** The take that gets another face. It stays as it is, and a new take has the effect. */
  takeId: string;
  onClose: () => void;
  /** Also called after the dialog was closed: a swap takes minutes. */
  onFxTakeAdded: (takeId: string) => void;
}

/** Replaces a face in a take. */
export function FaceSwapModal(props: FaceSwapModalProps) {
  const take = useTakesStore((state) => state.getTakeById(props.takeId));
  return take && <OpenFaceSwap key={take.id} take={take} {...props} />;
}

function OpenFaceSwap({ take, onClose, onFxTakeAdded }: FaceSwapModalProps & { take: TakeRecord }) {
  const takes = useOfferedTakes(take);
  const swap = useFaceSwaps((state) => state.ofTake[take.id]);
  const isDone = useClosingAfterSwap(swap, onClose);
  const [target, setTarget] = useState<FramedFace | null>(null);
  const [isCapturing, setCapturing] = useState(false);
  const [facePath, setFacePath] = useState<string | null>(null);
  const [notice, setNotice] = useState("");
  const [playback] = useState(createPlayback);
  const measured = useStore(playback, (state) => state.duration);

  const length = measured || take.metadata.duration || 0;
  const price =
    length * providerCostTable.faceSwapVideo.perSecond * markupMultiplier(useMarkup(), "faceSwap");
  const words = isDone ? "Face swap applied ✓" : notice;
  return (
    <Modal label="Effects" width="min(1080px, 95vw)" onClose={onClose}>
      <ModalHeader
        title="⚡ Effects"
        subtitle={`Take ${take.takeNumber}${take.metadata.fxBadge ? " · FX" : ""}`}
        onClose={onClose}
      >
        <Badge>Face Swap</Badge>
      </ModalHeader>
      <ModalBody>
        <div className={styles.sides}>
          <div className={styles.side}>
            {isCapturing ? (
              <SceneCapture
                takes={takes}
                currentId={take.id}
                onUse={(face, words) => {
                  setFacePath(face);
                  setCapturing(false);
                  setNotice(words);
                }}
              />
            ) : (
              <TargetFace take={take} playback={playback} target={target} onChange={setTarget} />
            )}
          </div>
          <div className={styles.side}>
            <ReplacementFace
              sceneNumber={take.metadata.sceneNumber ?? take.sceneNumber}
              path={facePath}
              onChange={setFacePath}
              isCapturing={isCapturing}
              onCapture={setCapturing}
            />
            <BeforeRendering />
          </div>
        </div>
      </ModalBody>
      {swap?.error && (
        <div className={styles.problem}>
          <ErrorBox message={swap.error} />
        </div>
      )}
      <ModalFooter>
        <span className={styles.cost} role="status">
          {swap?.message ??
            (length > 0 ? `Est. cost: $${Number(price.toFixed(3))}` : "Cost calculated at render time")}
          {!swap?.message && <Rehearsal />}
        </span>
        <Button
          tone={swap?.message ? "plain" : "gold"}
          size="large"
          disabled={!facePath && !swap?.message}
          waiting={Boolean(swap?.message)}
          onClick={() => facePath && void applyFaceSwap(take, facePath, onFxTakeAdded)}
        >
          {swap?.message ? "Processing…" : "Apply Face Swap →"}
        </Button>
      </ModalFooter>
      {words && <Notice text={words} ms={3500} onGone={() => setNotice("")} />}
    </Modal>
  );
}

/** Once a swap that was on view has brought its take, the dialog goes by itself. */
function useClosingAfterSwap(swap: SwapState | undefined, onClose: () => void): boolean {
  const [watched, setWatched] = useState<number>();
  if (swap?.message && watched !== swap.swapId) setWatched(swap.swapId);
  const isDone = swap !== undefined && watched === swap.swapId && !swap.message && !swap.error;
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!isDone) return;
    const timer = setTimeout(() => close(), 1800);
    return () => clearTimeout(timer);
  }, [isDone]);
  return isDone;
}

/** The take itself, the others of its scene, then all others that have a video. */
function useOfferedTakes(take: TakeRecord): TakeRecord[] {
  const takes = useTakesStore((state) => state.takes);
  const ofScene = takes.filter(({ sceneNumber }) => sceneNumber === take.sceneNumber);
  const others = [...ofScene, ...takes].filter((one) => one.id !== take.id && playableFile(one));
  return [take, ...new Set(others)];
}
