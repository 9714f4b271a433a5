import { type CSSProperties, memo, useEffect, useRef, useState } from "react";
import { IconButton } from "../../kit/button.tsx";
import { Lightbox } from "../../kit/lightbox.tsx";
import { Picture } from "../../kit/picture.tsx";
import { CropFrameDialog } from "../../pictures/crop-frame-dialog.tsx";
import { fireWindowEvent } from "../../window-events.ts";
import type { ViewedPictures } from "./centre-viewer.tsx";
import styles from "./image-lightbox.module.css";
import { LargePicture } from "./large-picture.tsx";

export interface ImageLightboxProps {
  /** Null while it is closed. */
  viewed: ViewedPictures | null;
  onView: (viewed: ViewedPictures | null) => void;
  /** Says which pictures are nothing but copies of the lookbook's own: their files are cut. All others stay as they are,
   *  paid renders, faces of the cast and whatever a scene shows. */
  isCutItself?: (path: string) => boolean;
  /** Hands over a part of a picture that stays as it is. It is shown in its place. */
  onCropped: (crop: string) => void;
}

/** Pictures over the whole window, one at a time. They can be cropped and dragged out. */
export function ImageLightbox({ viewed, onView, isCutItself = () => false, onCropped }: ImageLightboxProps) {
  const [cropping, setCropping] = useState<{ keepsOriginal: boolean } | null>(null);
  const path = viewed?.paths[viewed.index];
  if (!path) return null;
  const { paths, index } = viewed;
  const onNavigate = (index: number) => onView({ paths, index });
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
        {...{ index, onNavigate }}
        count={paths.length}
        onClose={() => onView(null)}
        tools={
          path.startsWith("/") && (
            <IconButton
              icon="crop"
              label="Crop image"
              onClick={() => setCropping({ keepsOriginal: !isCutItself(path) })}
            />
          )
        }
        actions={hasRow && <PictureRow {...{ paths, index, onView }} />}
      >
        <div style={size as CSSProperties}>
          <LargePicture path={path} name={`Picture ${index + 1}`} />
        </div>
      </Lightbox>
      {cropping && (
        <CropFrameDialog
          title="Crop Image"
          src={path}
          sourcePath={path}
          {...cropping}
          onUse={(crop) => {
            setCropping(null);
            if (crop === path) return;
            onView({ paths: paths.with(index, crop), index });
            fireWindowEvent("renders-bin-updated");
            onCropped(crop);
          }}
          onClose={() => setCropping(null)}
        />
      )}
    </>
  );
}

/** Of thousands, the fifty on either side: the next ones come when one of these is shown. */
function PictureRow({ paths, index, onView }: ViewedPictures & Pick<ImageLightboxProps, "onView">) {
  const row = useRef<HTMLUListElement>(null);
  const first = Math.max(0, index - 50);
  useEffect(() => {
    row.current?.children[index - first]?.scrollIntoView({ block: "nearest", inline: "center" });
  }, [index, first]);
  return (
    <ul ref={row} className={styles.row} aria-label="All pictures">
      {paths.slice(first, index + 51).map((_, place) => (
        <RowPicture
          // biome-ignore lint/suspicious/noArrayIndexKey: one file can be there twice.
          key={first + place}
          paths={paths}
          index={first + place}
          isShown={first + place === index}
          onView={onView}
        />
      ))}
    </ul>
  );
}

/** Of hundreds, only two are drawn anew with each step. */
const RowPicture = memo(
  ({ paths, index, isShown, onView }: Parameters<typeof PictureRow>[0] & { isShown: boolean }) => (
    <li>
      <button
        type="button"
        aria-label={`Show picture ${index + 1}`}
        aria-current={isShown || undefined}
        onClick={() => onView({ paths, index })}
      >
        <Picture path={paths[index]!} alt="" loading="lazy" />
      </button>
    </li>
  ),
);
