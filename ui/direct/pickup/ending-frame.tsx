/*
 * Shows the ending frame that is set, or the two ways to get one: an upload and a dialog of
 * pictures. The path belongs to the parent, so both ways end in onChange, and removing the frame
 * hands over null.
 */
import { useState } from "react";
import { Button } from "../../kit/button.tsx";
import { ImageSlot } from "../../kit/image-slot.tsx";
import { Signs } from "../../kit/signs.tsx";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { pickPhotos } from "../../pictures/keep-photos.ts";
import styles from "./pickup.module.css";

/** The frame on which the shot ends. */
export function EndingFrame({
  path,
  onChange,
}: {
  path: string | null;
  onChange: (path: string | null) => void;
}) {
  const [isChoosing, setChoosing] = useState(false);
  const [problem, setProblem] = useState<string>();

  async function upload(): Promise<void> {
    const { photos, error } = await pickPhotos(false);
    // The error is set even when it is undefined, which clears the words of an earlier failure. An
    // answer without photos changes nothing else.
    setProblem(error);
    if (photos[0]) onChange(photos[0]);
  }
  return (
    <div className={styles.ending}>
      <span>
        Ending Frame <small>(optional — Seedance brackets start → end)</small>
      </span>
      {path ? (
        <div>
          <ImageSlot label="Ending frame" picture={path} onRemove={() => onChange(null)} />
          End frame set <Signs>✓</Signs>
        </div>
      ) : (
        <div>
          <Button size="small" icon="upload" onClick={() => void upload()}>
            Upload
          </Button>
          <Button size="small" onClick={() => setChoosing(true)}>
            From Bin
          </Button>
          <small role={problem && "alert"}>
            {problem ?? "or leave empty to let Seedance improvise the exit"}
          </small>
        </div>
      )}
      {isChoosing && (
        <ChooseImageDialog enlargeToChoose onSelect={onChange} onClose={() => setChoosing(false)} />
      )}
    </div>
  );
}
