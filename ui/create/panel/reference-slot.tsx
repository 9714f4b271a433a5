import { useState } from "react";
import { uniqueTime } from "../../../common/identifiers.ts";
import { startDrag } from "../../kit/drag.ts";
import type { Drop } from "../../kit/drop-zone.tsx";
import { ImageSlot } from "../../kit/image-slot.tsx";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { keepPhotos } from "../../pictures/keep-photos.ts";
import { CropLightbox } from "./crop-lightbox.tsx";
import { type CreateReferenceSlot, changeSlot, useCreateSettings } from "./settings.ts";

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
  const model = useCreateSettings((settings) => settings.model);
  const slot = useCreateSettings(({ refs }) => refs[index] ?? null);
  const [isOpen, setOpen] = useState(false);
  const [isCopying, setCopying] = useState(false);
  const [problem, setProblem] = useState<string>();

  function fill(filled: CreateReferenceSlot): void {
    setProblem(undefined);
    // Another mode has slots of its own.
    if (useCreateSettings.getState().model === model) changeSlot(index, filled);
  }
  async function takeDrop({ picture, files }: Drop): Promise<void> {
    if (picture) return fill({ ...slotFor(picture), id: `${uniqueTime()}-${index}` });
    setCopying(true);
    const { photos, error } = await keepPhotos(files.slice(0, 1));
    setCopying(false);
    setProblem(photos[0] ? undefined : (error ?? "This file is no picture."));
    if (photos[0]) fill({ id: `${uniqueTime()}-${index}`, path: photos[0], name: files[0]!.name });
  }

  return (
    <>
      <ImageSlot
        label={label}
        picture={slot?.path}
        aspect={1}
        colour={colour ?? "var(--line-strong)"}
        waiting={isCopying && "Copying…"}
        error={problem}
        onPress={() => setOpen(true)}
        tip={slot ? "Click to enlarge" : tip}
        onRemove={slot ? () => changeSlot(index, null) : undefined}
        accepts={["picture", "files"]}
        onDrop={(drop) => void takeDrop(drop)}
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
          <ChooseImageDialog onSelect={(path) => fill(slotFor(path))} onClose={() => setOpen(false)} />
        ))}
    </>
  );
}

export function slotFor(path: string): CreateReferenceSlot {
  return { id: String(uniqueTime()), path, name: path.split("/").at(-1) || "image" };
}
