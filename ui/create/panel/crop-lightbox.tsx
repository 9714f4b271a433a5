import { useState } from "react";
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { Button } from "../../kit/button.tsx";
import { Lightbox } from "../../kit/lightbox.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { CropFrameDialog } from "../../pictures/crop-frame-dialog.tsx";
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
  const [copy, setCopy] = useState<string>();
  const [isCopying, setCopying] = useState(false);
  const [problem, setProblem] = useState<string>();

  async function crop(): Promise<void> {
    setCopying(true);
    setProblem(undefined);
    // It may be a face of the cast, a paid picture or the user's own photo.
    const answer = await bridge()!.imageSaveToProject({ srcPath: path }).catch(failure);
    setCopying(false);
    if (answer.success) setCopy(answer.filePath);
    else setProblem(answer.error ?? "The picture could not be copied.");
  }

  return (
    <>
      {!copy && (
        <Lightbox
          label="Picture"
          onClose={onClose}
          actions={
            <>
              {problem && <ErrorBox message={problem} />}
              <Button icon="crop" waiting={isCopying} data-tip={tip} onClick={() => void crop()}>
                Crop & Use
              </Button>
            </>
          }
        >
          <Picture path={path} alt="" />
        </Lightbox>
      )}
      {copy && (
        <CropFrameDialog
          src={copy}
          sourcePath={copy}
          aspectRatio={aspectOfFilm()}
          title={title}
          onUse={(cropped) => {
            onCropped(cropped);
            onClose();
          }}
          onClose={returns ? () => setCopy(undefined) : onClose}
        />
      )}
    </>
  );
}
