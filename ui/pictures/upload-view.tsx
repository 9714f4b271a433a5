/*
 * Takes photos in by drop or by file dialog and hands them to the parent through callbacks. A
 * dropped picture goes straight to onPick, while files go through keepPhotos and the dialog
 * through pickPhotos, both inside whileCopying, which holds the busy state. The answer may carry
 * photos and an error at once: the error is shown, and photos that did arrive are still passed on.
 */
import { useState } from "react";
import { Button } from "../kit/button.tsx";
import { type Drop, useDrop } from "../kit/drop-zone.tsx";
import { Icon } from "../kit/icon.tsx";
import { ModalBody, ModalHeader } from "../kit/modal.tsx";
import { ErrorBox } from "../kit/panel.tsx";
import styles from "./choose-image.module.css";
import { keepPhotos, pickPhotos } from "./keep-photos.ts";

export interface UploadViewProps {
  isMulti: boolean;
  onClose: () => void;
  onChoose: (paths: string[]) => void;
  /** A picture that was dragged here from elsewhere in the studio. */
  onPick: (path: string, grid: string[]) => void;
  /** Selects photos, besides those that are selected. */
  onAdd: (photos: string[]) => void;
}

/** Photos from outside the studio. */
export function UploadView({ isMulti, onClose, onChoose, onPick, onAdd }: UploadViewProps) {
  const [isCopying, setCopying] = useState(false);
  const [error, setError] = useState<string>();
  const { zone } = useDrop({
    accepts: ["picture", "files"],
    onDrop: (drop) => void takeDrop(drop),
    disabled: isCopying,
  });

  // The busy state ends even when the work throws; the failure itself passes on to the caller.
  // While it lasts, the drop zone is disabled and the button waits.
  async function whileCopying<Answer>(work: () => Promise<Answer>): Promise<Answer> {
    setCopying(true);
    setError(undefined);
    try {
      return await work();
    } finally {
      setCopying(false);
    }
  }

  async function takeDrop({ picture, files }: Drop): Promise<void> {
    if (picture) return onPick(picture, [picture]);
    // With single choice, three dropped files become one, the first; an empty list stays empty.
    const { photos, error } = await whileCopying(() => keepPhotos(isMulti ? files : files.slice(0, 1)));
    // Has to come after whileCopying, which clears the error when it starts.
    setError(error);
    if (photos.length === 0) return;
    // A drop in multiple mode adds to the selection and leaves the view open to further drops.
    if (isMulti) onAdd(photos);
    else onChoose(photos);
  }

  async function browseImageFiles(): Promise<void> {
    const { photos, error } = await whileCopying(() => pickPhotos(isMulti));
    setError(error);
    if (photos.length === 0) return;
    // Once the dialog is closed, nobody reads why one is missing.
    if (error) onAdd(photos);
    else onChoose(photos);
  }

  return (
    <>
      <ModalHeader title="Upload / Drop" onClose={onClose} />
      <ModalBody>
        <div {...zone} className={styles.upload}>
          <Icon name="upload" size={28} />
          <b>{isMulti ? "Drop images here" : "Drop an image here"}</b>
          <small>
            {isMulti ? "JPG, PNG, WEBP, HEIC · select multiple" : "JPG, PNG, WEBP, HEIC accepted"}
          </small>
          <Button waiting={isCopying} onClick={() => void browseImageFiles()}>
            {isMulti ? "Browse Files (multi-select)" : "Browse Files"}
          </Button>
        </div>
        {error && <ErrorBox message={error} />}
        <p className={styles.hint}>Or pick from the panels on the left</p>
      </ModalBody>
    </>
  );
}
