import { useState } from "react";
import { IconButton } from "../../kit/button.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import styles from "./images.module.css";
import { changeImage, type TrainingImageEntry } from "./world-draft.ts";

export interface TrainingImageTileProps {
  image: TrainingImageEntry;
  isEditing: boolean;
  /** Opens the caption's field, or closes it. */
  onEdit: (isEditing: boolean) => void;
  onRemove: () => void;
}

export function TrainingImageTile({ image, isEditing, onEdit, onRemove }: TrainingImageTileProps) {
  const { path, name, caption, captioning } = image;
  const [wasCropped, setCropped] = useState(false);
  return (
    <li className={styles.cell}>
      {isEditing && (
        <input
          autoFocus
          type="text"
          className={styles.caption}
          aria-label={`Caption of ${name}`}
          placeholder="Describe what's in this image..."
          value={caption}
          onChange={(event) => changeImage(path, { caption: event.target.value })}
          onKeyDown={(event) => event.key === "Enter" && onEdit(false)}
          onBlur={() => onEdit(false)}
        />
      )}
      <div className={styles.tile}>
        <Picture
          path={path}
          alt={caption || name}
          loading="lazy"
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
            setCropped(naturalWidth !== naturalHeight)
          }
        />
        {captioning && (
          <span className={styles.busy}>
            <Spinner size={20} label="Captioning..." />
          </span>
        )}
        {wasCropped && <small className={styles.cropped}>Auto-cropped to square</small>}
        {caption && <small className={styles.words}>{caption}</small>}
        <span className={styles.tools}>
          <IconButton
            icon="edit"
            size="small"
            label="Edit caption"
            // The field would lose the focus first, and the press would open it again.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => onEdit(!isEditing)}
          />
          <IconButton icon="close" size="small" label="Remove" onClick={onRemove} />
        </span>
      </div>
    </li>
  );
}
