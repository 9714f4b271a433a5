import type { DragEvent } from "react";
import { useStore } from "zustand";
import { useDrop } from "../../kit/drop-zone.tsx";
import { ImageSlot } from "../../kit/image-slot.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Signs } from "../../kit/signs.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { photoSlots, photosOf } from "./person-state.ts";
import { handlePhotoDrop, pickPhotoForSlot, removePhoto } from "./photos.ts";
import styles from "./wizard.module.css";

const captions = [
  "Front-facing, neutral expression, good lighting",
  "3/4 angle (looking slightly left or right)",
  "Different expression (smiling, serious, etc.)",
  "(optional) Full body or different lighting",
  "(optional) Your choice",
];

export function PhotosStep() {
  const { creation } = useCreationPanel();
  const person = useStore(creation.person);
  const filled = photosOf(person).length;
  return (
    <>
      <h2>Step 2 — Your Reference Photos</h2>
      <p className={styles.soft}>Upload 3–5 photos. Different angles and lighting give the best results.</p>
      <PhotoSlots captions={captions} />
      <div className={styles.filled}>
        {photoSlots.map((slot) => (
          <i key={slot} data-lit={filled > slot ? "" : undefined} />
        ))}
        <span>{filled}/5</span>
      </div>
      {person.photos.slice(0, 3).includes(null) && (
        <p>Upload at least 3 photos to continue. Slots 1–3 are required.</p>
      )}
      <p className={styles.soft}>
        <Signs>📷</Signs> Photos stay on your device. They're sent to our image AI to generate your actor card
        and are not stored on our servers.
      </p>
    </>
  );
}

/** Five places for photos. A drop fills the empty ones. */
export function PhotoSlots({ captions }: { captions?: string[] }) {
  const { creation } = useCreationPanel();
  const { photos, arriving, photoError } = useStore(creation.person);
  const { isOver, zone } = useDrop({
    accepts: ["files"],
    onDrop: ({ files }) => void handlePhotoDrop(creation, files),
  });
  const ifPictures = (hear: (event: DragEvent<HTMLElement>) => void) => (event: DragEvent<HTMLElement>) =>
    carriesPictures(event) && hear(event);
  return (
    <>
      <div
        {...zone}
        className={styles.photos}
        onDragEnter={ifPictures(zone.onDragEnter)}
        onDragOver={ifPictures(zone.onDragOver)}
      >
        {photoSlots.map((slot) => (
          <div key={slot} className={styles.photo}>
            <ImageSlot
              label={`Photo ${slot + 1}`}
              aspect={3 / 4}
              picture={photos[slot]}
              waiting={arriving.includes(slot) && "Copying…"}
              empty={slot + 1}
              onPress={() => void pickPhotoForSlot(creation, slot)}
              onRemove={photos[slot] ? () => removePhoto(creation, slot) : undefined}
            />
            {captions && <small>{captions[slot]}</small>}
          </div>
        ))}
        {isOver && <p className={styles.drop}>Drop photos to fill slots</p>}
      </div>
      {photoError && <ErrorBox message={photoError} />}
    </>
  );
}

/** While files hang over the window only their types are known, and phones give their photos none. */
function carriesPictures({ dataTransfer }: DragEvent): boolean {
  return [...dataTransfer.items].some(
    ({ kind, type }) => kind === "file" && (!type || type.startsWith("image/")),
  );
}
