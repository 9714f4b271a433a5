import { type ReactNode, useState } from "react";
import { Button, IconButton } from "../kit/button.tsx";
import { startDrag } from "../kit/drag.ts";
import type { Drop } from "../kit/drop-zone.tsx";
import { Icon, type IconName } from "../kit/icon.tsx";
import { ImageSlot } from "../kit/image-slot.tsx";
import { ifSameProject, projectToken } from "../stores/film.ts";
import styles from "./image-slot-card.module.css";
import { keepPhotos } from "./keep-photos.ts";
import { SlotPopover } from "./slot-popover.tsx";

export interface ImageSlotCardProps {
  /** "Step 1", before the slot's name. */
  step?: string;
  label: string;
  icon?: IconName;
  /** Its name stands above it already. */
  isTitled?: boolean;
  imagePath?: string | null;
  /** It only reminds of an earlier picture: the next take does without, so there is nothing to clear. */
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
  onClear: () => void;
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
  const [isCopying, setCopying] = useState(false);
  const [refused, setRefused] = useState<{ error: string; imagePath: typeof imagePath } | null>(null);
  // Another picture has come since, or is on its way.
  if (refused && (busy || refused.imagePath !== imagePath)) setRefused(null);

  async function takeDrop({ picture, files }: Drop): Promise<void> {
    setRefused(null);
    if (picture) return onDropImage?.(picture);
    const film = projectToken();
    setCopying(true);
    const { photos, error } = await keepPhotos(files.slice(0, 1));
    setCopying(false);
    if (error) setRefused({ error, imagePath });
    // Photos of phones take seconds.
    ifSameProject(film, () => photos[0] && onDropImage?.(photos[0]));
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
        error={refused?.error ?? error}
        empty="generate, choose, or drag & drop"
        onPress={busy ? undefined : () => setOpen(true)}
        tip={imagePath ? "Click to browse previous renders & choose — or drag onto another slot" : undefined}
        accepts={["picture", "files"]}
        onDrop={onDropImage && ((drop) => void takeDrop(drop))}
        draggable={Boolean(imagePath)}
        onDragStart={(event) => imagePath && startDrag(event, { picture: imagePath })}
      />
      <div className={styles.actions}>
        {busy ? null : imagePath ? (
          <>
            <Button tone="quiet" size="small" data-tip={price} onClick={onRenderAgain}>
              Render again
            </Button>
            {!isFaded && (
              <Button tone="quiet" size="small" onClick={onClear}>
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
          {...{ onRenderAgain, price, onPick, onUpload, onChooseFromCreate }}
          onClose={() => setOpen(false)}
        />
      )}
    </div>
  );
}
