import { useState } from "react";
import { type PictureSlot, placeOfPicture } from "../../../common/direct/picture-slot.ts";
import { dollars, picturesCost } from "../../../common/prices.ts";
import { useFailureUntilLeft } from "../../film/orders.ts";
import { Icon } from "../../kit/icon.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { useDroppedPhoto } from "../../pictures/dropped-photos.ts";
import { ImageSlotCard, type ImageSlotCardProps } from "../../pictures/image-slot-card.tsx";
import { useMarkup } from "../../stores/markup.ts";
import { forgetEarlierPicture, usePictureOrder } from "../picture-orders.ts";
import styles from "./scene.module.css";

interface SceneSlotProps
  extends Pick<
    ImageSlotCardProps,
    | "label"
    | "isTitled"
    | "imagePath"
    | "isFaded"
    | "previousRenders"
    | "busyLabel"
    | "aspect"
    | "onRemove"
    | "removeTip"
    | "extra"
  > {
  slot: PictureSlot;
  /** How many pictures are painted for it. */
  pictures?: number;
  onRenderAgain: () => void;
  /** Absent where nobody has chosen the picture. */
  onClear?: () => void;
  /** A picture was chosen for the slot, wherever it came from. */
  onPicture: (path: string) => void;
}

/** A picture of the scene, which can be painted, chosen or dropped there. */
export function SceneSlot({ slot, pictures = 1, onClear, onPicture, ...card }: SceneSlotProps) {
  const { isPainting, isDelayed, error } = usePictureOrder(slot);
  const [isChoosing, setChoosing] = useState(false);
  const place = placeOfPicture(slot);
  useFailureUntilLeft("picture", place);
  const take = (path: string) => {
    forgetEarlierPicture(slot);
    onPicture(path);
  };
  return (
    <>
      <ImageSlotCard
        {...card}
        place={place}
        busy={isPainting}
        {...(isDelayed && { busyLabel: "Late, but it comes by itself…" })}
        error={error}
        price={dollars(picturesCost(pictures, useMarkup()))}
        onClear={
          onClear &&
          (() => {
            forgetEarlierPicture(slot);
            onClear();
          })
        }
        onPick={take}
        onDropImage={take}
        onUpload={() => setChoosing(true)}
        onChooseFromCreate={() => setChoosing(true)}
      />
      {isChoosing && <ChooseImageDialog onSelect={take} onClose={() => setChoosing(false)} />}
    </>
  );
}

/** The same in the head of a folded step: what is there, what is on its way, or that something went wrong. */
export function SlotInHead({ slot, picture }: { slot: PictureSlot; picture?: string | null }) {
  const { isPainting, error: failure } = usePictureOrder(slot);
  const { isCopying, problem } = useDroppedPhoto(placeOfPicture(slot)) ?? {};
  const error = problem ?? failure;
  if (isPainting || isCopying) return <Spinner size={14} />;
  if (error) {
    return (
      <span className={styles.problem} role="img" aria-label={error}>
        <Icon name="warning" size={14} />
      </span>
    );
  }
  return picture ? <Picture path={picture} alt="" /> : null;
}
