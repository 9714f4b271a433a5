import { type ReactNode, useEffect, useId, useRef, useState } from "react";
import { Button, IconButton } from "../kit/button.tsx";
import { startDrag } from "../kit/drag.ts";
import type { Drop } from "../kit/drop-zone.tsx";
import { Icon, type IconName } from "../kit/icon.tsx";
import { ImageSlot } from "../kit/image-slot.tsx";
import { dropPhoto, forgetDroppedPhoto, useDroppedPhoto } from "./dropped-photos.ts";
import styles from "./image-slot-card.module.css";
import { SlotPopover } from "./slot-popover.tsx";

export interface ImageSlotCardProps {
  /** Names the slot in its film, where the card may be put away and come back while a photo is copied. */
  place?: string;
  /** "Step 1", before the slot's name. */
  step?: string;
  label: string;
  icon?: IconName;
  /** Its name stands above it already. */
  isTitled?: boolean;
  imagePath?: string | null;
  /** It only reminds of an earlier picture, or of a face: the next take has another one painted. */
  isFaded?: boolean;
  /** Pictures that this slot of the scene had before. */
  previousRenders?: readonly string[];
  /** A picture is on its way. */
  busy?: boolean;
  busyLabel?: string;
  /** Why the last picture did not come. */
  error?: string | null;
  /** Width to height. */
  aspect?: number;
  /** Paints the slot's picture, the first one or another one. */
  onRenderAgain: () => void;
  /** What that costs. */
  price?: string;
  /** Absent where nobody has chosen the picture. */
  onClear?: () => void;
  /** One of the earlier pictures is taken again. */
  onPick: (path: string) => void;
  onUpload: () => void;
  onChooseFromCreate: () => void;
  /** Without it the slot takes no drops. */
  onDropImage?: (path: string) => void;
  /** Takes the whole slot out of the scene. */
  onRemove?: () => void;
  removeTip?: string;
  /** Stands below the slot. */
  extra?: ReactNode;
}

/** One picture that a scene is prepared with: its place, a look, the opening frame. What painting, choosing and
 *  clearing mean is the caller's affair. */
export function ImageSlotCard({
  place,
  step,
  label,
  icon,
  isTitled = false,
  imagePath,
  isFaded = false,
  previousRenders = [],
  busy = false,
  busyLabel = "Generating…",
  error,
  aspect,
  onRenderAgain,
  price,
  onClear,
  onPick,
  onUpload,
  onChooseFromCreate,
  onDropImage,
  onRemove,
  removeTip = "Remove — won't reappear (added to this scene's removed list)",
  extra,
}: ImageSlotCardProps) {
  const [isOpen, setOpen] = useState(false);
  const ownPlace = useId();
  const slot = place ?? ownPlace;
  const { isCopying, problem } = useDroppedPhoto(slot) ?? {};
  const shown = useRef(imagePath);
  useEffect(() => {
    // Another picture has come since, or is on its way.
    if (problem && (busy || shown.current !== imagePath)) forgetDroppedPhoto(slot);
    shown.current = imagePath;
  }, [slot, problem, busy, imagePath]);

  /** What was done to the slot last counts. */
  const insteadOfDropped = (act: () => void) => {
    forgetDroppedPhoto(slot);
    act();
  };
  function takeDrop({ picture, files: [file] }: Drop, take: (path: string) => void): void {
    if (picture) insteadOfDropped(() => take(picture));
    else if (file) void dropPhoto(slot, file, take);
  }

  return (
    <div className={styles.card}>
      {!isTitled && (
        <h4>
          {icon && <Icon name={icon} size={12} />}
          {step && <b>{step}</b>}
          <span>{label}</span>
          {onRemove && <IconButton icon="close" size="small" label={removeTip} onClick={onRemove} />}
        </h4>
      )}
      <ImageSlot
        label={label}
        picture={imagePath}
        data-faded={isFaded ? "" : undefined}
        aspect={aspect}
        waiting={busy ? busyLabel : isCopying && "Copying…"}
        error={problem ?? error}
        empty="generate, choose, or drag & drop"
        onPress={busy ? undefined : () => setOpen(true)}
        tip={imagePath ? "Click to browse previous renders & choose — or drag onto another slot" : undefined}
        accepts={["picture", "files"]}
        onDrop={onDropImage && ((drop) => takeDrop(drop, onDropImage))}
        draggable={Boolean(imagePath)}
        onDragStart={(event) => imagePath && startDrag(event, { picture: imagePath })}
      />
      <div className={styles.actions}>
        {busy ? null : imagePath ? (
          <>
            <Button tone="quiet" size="small" data-tip={price} onClick={onRenderAgain}>
              Render again
            </Button>
            {onClear && (
              <Button tone="quiet" size="small" onClick={() => insteadOfDropped(onClear)}>
                Clear
              </Button>
            )}
          </>
        ) : (
          <>
            <Button size="small" data-tip={price} onClick={onRenderAgain}>
              Generate
            </Button>
            <Button tone="quiet" size="small" onClick={onChooseFromCreate}>
              Choose / Upload
            </Button>
          </>
        )}
      </div>
      {extra}
      {isOpen && (
        <SlotPopover
          {...{ label, imagePath, previousRenders, busy }}
          {...{ onRenderAgain, price, onUpload, onChooseFromCreate }}
          onPick={(path) => insteadOfDropped(() => onPick(path))}
          onClose={() => setOpen(false)}
        />
      )}
    </div>
  );
}
