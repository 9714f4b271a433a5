import { useEffect, useState } from "react";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { ImageSlotCard, type ImageSlotCardProps } from "../../pictures/image-slot-card.tsx";
import type { PictureSlot } from "../../stores/direct-run.ts";
import { forgetProblem, usePictureOrder } from "../picture-orders.ts";

interface SceneSlotProps
  extends Pick<
    ImageSlotCardProps,
    "label" | "isTitled" | "imagePath" | "previousRenders" | "busyLabel" | "aspect" | "onRemove" | "extra"
  > {
  slot: PictureSlot;
  onRenderAgain: () => void;
  onClear: () => void;
  /** A picture was chosen for the slot, wherever it came from. */
  onPicture: (path: string) => void;
}

/** A picture of the scene, which can be painted, chosen or dropped there. */
export function SceneSlot({ slot, onClear, onPicture, ...card }: SceneSlotProps) {
  const { isPainting, error } = usePictureOrder(slot);
  const [isChoosing, setChoosing] = useState(false);
  const { sceneNumber, shows, characterId } = slot;
  // Whoever has seen why there is no picture, and left, need not read it again.
  useEffect(
    () => () => forgetProblem({ sceneNumber, shows, characterId }),
    [sceneNumber, shows, characterId],
  );
  const take = (path: string) => {
    forgetProblem(slot);
    onPicture(path);
  };
  return (
    <>
      <ImageSlotCard
        {...card}
        busy={isPainting}
        error={error}
        onClear={() => {
          forgetProblem(slot);
          onClear();
        }}
        onPick={take}
        onDropImage={take}
        onUpload={() => setChoosing(true)}
        onChooseFromCreate={() => setChoosing(true)}
      />
      {isChoosing && <ChooseImageDialog onSelect={take} onClose={() => setChoosing(false)} />}
    </>
  );
}
