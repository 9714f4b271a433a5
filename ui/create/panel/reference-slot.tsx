import { useState } from "react";
import { startDrag } from "../../kit/drag.ts";
import type { Drop } from "../../kit/drop-zone.tsx";
import { ImageSlot } from "../../kit/image-slot.tsx";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { CropLightbox } from "./crop-lightbox.tsx";
import { useCreateSettings } from "./settings.ts";
import { changeSlot, dropPhoto, slotFor, useDroppedPhoto } from "./slots.ts";

export interface ReferenceSlotProps {
  index: number;
  /** What its picture stands for. */
  label: string;
  colour?: string | null;
  /** Said of the empty slot. */
  tip: string;
}

/** One picture that a render goes by. */
export function ReferenceSlot({ index, label, colour, tip }: ReferenceSlotProps) {
  const slot = useCreateSettings(({ refs }) => refs[index] ?? null);
  const isCopying = useDroppedPhoto(index)?.isCopying;
  const [isOpen, setOpen] = useState(false);

  function takeDrop({ picture, files: [file] }: Drop): void {
    if (picture) changeSlot(index, slotFor(picture));
    else if (file) void dropPhoto(index, file);
  }

  return (
    <>
      <ImageSlot
        label={label}
        picture={slot?.path}
        aspect={1}
        colour={colour ?? "var(--line-strong)"}
        waiting={isCopying && "Copying…"}
        onPress={() => setOpen(true)}
        tip={slot ? "Click to enlarge" : tip}
        onRemove={slot ? () => changeSlot(index, null) : undefined}
        accepts={["picture", "files"]}
        onDrop={takeDrop}
        draggable={slot !== null}
        onDragStart={(event) => slot && startDrag(event, { picture: slot.path })}
      />
      {isOpen &&
        (slot ? (
          <CropLightbox
            path={slot.path}
            title="Crop Reference Image"
            tip="Crop & use a specific region"
            returns
            onCropped={(path) => changeSlot(index, { ...slot, path })}
            onClose={() => setOpen(false)}
          />
        ) : (
          <ChooseImageDialog
            onSelect={(path) => changeSlot(index, slotFor(path))}
            onClose={() => setOpen(false)}
          />
        ))}
    </>
  );
}
