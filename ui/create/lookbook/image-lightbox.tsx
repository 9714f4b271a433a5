import { type CSSProperties, useEffect, useRef, useState } from "react";
import { IconButton } from "../../kit/button.tsx";
import { Lightbox } from "../../kit/lightbox.tsx";
import { Picture } from "../../kit/picture.tsx";
import { CropFrameDialog } from "../../pictures/crop-frame-dialog.tsx";
import styles from "./image-lightbox.module.css";
import { LargePicture } from "./large-picture.tsx";

export interface ImageLightboxProps {
  paths: readonly string[];
  index: number;
  onNavigate: (index: number) => void;
  onClose: () => void;
  /** For pictures that are no copies of the lookbook's own, but paid renders or faces of the cast: a crop leaves them as
   *  they are, and is handed over. Without it the file itself is cut. */
  onCropped?: (crop: string) => void;
}

/** Pictures over the whole window, one at a time. They can be cropped and dragged out. */
export function ImageLightbox({ paths, index, onNavigate, onClose, onCropped }: ImageLightboxProps) {
  const [isCropping, setCropping] = useState(false);
  const path = paths[index];
  if (!path) return null;
  const hasRow = paths.length > 1;
  const size = {
    "--widest": "calc(100vw - 640px)",
    "--highest": hasRow ? "calc(85vh - 72px)" : "85vh",
  };
  return (
    <>
      <Lightbox
        label={`Picture ${index + 1}`}
        layer="dialog"
        stepsAside
        {...{ index, onNavigate, onClose }}
        count={paths.length}
        tools={
          path.startsWith("/") && (
            <IconButton icon="crop" label="Crop image" onClick={() => setCropping(true)} />
          )
        }
        actions={hasRow && <PictureRow {...{ paths, index, onNavigate }} />}
      >
        <div style={size as CSSProperties}>
          <LargePicture path={path} name={`Picture ${index + 1}`} />
        </div>
      </Lightbox>
      {isCropping && (
        <CropFrameDialog
          title="Crop Image"
          src={path}
          sourcePath={path}
          keepsOriginal={onCropped !== undefined}
          onUse={(crop) => {
            setCropping(false);
            onCropped?.(crop);
          }}
          onClose={() => setCropping(false)}
        />
      )}
    </>
  );
}

function PictureRow({
  paths,
  index,
  onNavigate,
}: Pick<ImageLightboxProps, "paths" | "index" | "onNavigate">) {
  const row = useRef<HTMLUListElement>(null);
  useEffect(() => {
    row.current?.children[index]?.scrollIntoView({ block: "nearest", inline: "center" });
  }, [index]);
  return (
    <ul ref={row} className={styles.row} aria-label="All pictures">
      {paths.map((path, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one file can be there twice.
        <li key={position}>
          <button
            type="button"
            aria-label={`Show picture ${position + 1}`}
            aria-current={position === index || undefined}
            onClick={() => onNavigate(position)}
          >
            <Picture path={path} alt="" loading="lazy" />
          </button>
        </li>
      ))}
    </ul>
  );
}
