import { useState } from "react";
import { Button } from "../../kit/button.tsx";
import { Lightbox } from "../../kit/lightbox.tsx";
import { Picture } from "../../kit/picture.tsx";
import { CropFrameDialog } from "../../pictures/crop-frame-dialog.tsx";
import { fireWindowEvent } from "../../window-events.ts";
import { aspectOfFilm } from "./render.ts";

export interface CropLightboxProps {
  path: string;
  /** Above the picture while it is cropped. */
  title: string;
  tip?: string;
  /** Whoever leaves the cropping sees the picture again. */
  returns?: boolean;
  /** Hands over a new picture; the one that was shown stays as it is. */
  onCropped: (path: string) => void;
  onClose: () => void;
}

/** A picture at its largest, to use a part of it. */
export function CropLightbox({ path, title, tip, returns = false, onCropped, onClose }: CropLightboxProps) {
  const [isCropping, setCropping] = useState(false);
  if (!isCropping) {
    return (
      <Lightbox
        label="Picture"
        onClose={onClose}
        actions={
          <Button icon="crop" data-tip={tip} onClick={() => setCropping(true)}>
            Crop & Use
          </Button>
        }
      >
        <Picture path={path} alt="" />
      </Lightbox>
    );
  }
  return (
    <CropFrameDialog
      src={path}
      sourcePath={path}
      // It may be a face of the cast, a paid picture or the user's own photo.
      keepsOriginal
      aspectRatio={aspectOfFilm()}
      title={title}
      onUse={(cropped) => {
        fireWindowEvent("renders-bin-updated");
        onCropped(cropped);
        onClose();
      }}
      onClose={returns ? () => setCropping(false) : onClose}
    />
  );
}
