import { type CSSProperties, type PointerEvent, useEffect, useRef, useState } from "react";
import { failure } from "../../common/result.ts";
import { bridge } from "../bridge.ts";
import { Button } from "../kit/button.tsx";
import { Choices } from "../kit/choices.tsx";
import { Modal, ModalFooter, ModalHeader } from "../kit/modal.tsx";
import { ErrorBox } from "../kit/panel.tsx";
import { pictureChanged, usePictureUrl } from "../kit/picture.tsx";
import { Spinner } from "../kit/spinner.tsx";
import styles from "./crop.module.css";
import {
  type CropBox,
  cropAspectOptions,
  cropHandleHitRadius,
  cropHandleSize,
  fitted,
  type Grip,
  inPicture,
  largestBox,
  parseAspectRatio,
  pulled,
  type Size,
} from "./crop-box.ts";

export interface CropFrameDialogProps {
  /** The address or path under which the picture is shown. */
  src: string;
  /** The file that is cut, in place: only ever one of the studio's own. */
  sourcePath: string;
  /** The file stays as it is, and what is cut out becomes a picture of its own. */
  keepsOriginal?: boolean;
  /** The shape it starts with. One that the dialog doesn't offer counts all the same. */
  aspectRatio?: string;
  title?: string;
  /** The caller takes the dialog away. */
  onUse: (path: string) => void;
  onClose: () => void;
}

export function CropFrameDialog({
  src,
  sourcePath,
  keepsOriginal,
  aspectRatio = "16:9",
  title = "Crop Frame",
  onUse,
  onClose,
}: CropFrameDialogProps) {
  const url = usePictureUrl(src);
  const area = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState<Size>();
  const [picture, setPicture] = useState<Size>();
  const [aspect, setAspect] = useState(aspectRatio);
  /** What the user made of the box; another shape or size of the window starts it anew. */
  const [drawn, setDrawn] = useState<CropBox | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [problem, setProblem] = useState<string>();

  useEffect(() => {
    const watching = new ResizeObserver(([entry]) => {
      const { width, height } = entry!.contentRect;
      setRoom({ width, height });
      setDrawn(null);
    });
    watching.observe(area.current!);
    return () => watching.disconnect();
  }, []);

  const shown = picture && room && fitted(picture, room);
  const ratio = parseAspectRatio(aspect);
  const box = shown && (drawn ?? largestBox(shown, ratio));

  async function use(): Promise<void> {
    if (!box) return;
    setSaving(true);
    setProblem(undefined);
    const crop = inPicture(box, shown, picture);
    const answer = await bridge()!
      .imageSaveCrop({ sourcePath, keepsOriginal, ...crop })
      .catch(failure);
    setSaving(false);
    if (!answer.success) return setProblem(answer.error ?? "The picture could not be saved.");
    pictureChanged(answer.path);
    onUse(answer.path);
  }
  // The file is being written: what is cut then belongs to the caller.
  const close = () => isSaving || onClose();

  return (
    <Modal label={title} layer="crop" width="min(960px, 95vw)" onClose={close}>
      <ModalHeader title={title} onClose={close}>
        <Choices
          label="Shape"
          choices={cropAspectOptions.map(({ label, value }) => ({ id: value, label }))}
          chosen={aspect}
          onChoose={(next) => {
            setAspect(next);
            setDrawn(null);
          }}
        />
      </ModalHeader>
      <div ref={area} className={styles.area}>
        <div className={styles.picture} style={shown}>
          <img
            src={url}
            alt=""
            draggable={false}
            onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
              setPicture({ width, height })
            }
            onError={() => setProblem("This picture can’t be shown, so it can’t be cropped.")}
          />
          {box && <DrawnBox box={box} onPull={(...pull) => setDrawn(pulled(...pull, shown, ratio))} />}
        </div>
        {!picture && !problem && <Spinner size={28} label="Loading" />}
      </div>
      {problem && <ErrorBox message={problem} />}
      <ModalFooter>
        <p className={styles.hint}>Drag to move · Drag corners to resize</p>
        <Button tone="quiet" onClick={close}>
          Cancel
        </Button>
        <Button tone="gold" disabled={!box?.width} waiting={isSaving} onClick={() => void use()}>
          {isSaving ? "Saving…" : "Use This Frame"}
        </Button>
      </ModalFooter>
    </Modal>
  );
}

function DrawnBox({
  box,
  onPull,
}: {
  box: CropBox;
  onPull: (grip: Grip, from: CropBox, by: { x: number; y: number }) => void;
}) {
  const held = useRef<{ grip: Grip; from: CropBox; x: number; y: number }>(null);

  function take(event: PointerEvent): void {
    if (event.button !== 0) return;
    event.preventDefault();
    const pressed = event.target as HTMLElement;
    pressed.setPointerCapture(event.pointerId);
    held.current = { grip: pressed.dataset.grip as Grip, from: box, x: event.clientX, y: event.clientY };
  }
  function pull({ clientX, clientY }: PointerEvent): void {
    if (!held.current) return;
    const { grip, from, x, y } = held.current;
    onPull(grip, from, { x: clientX - x, y: clientY - y });
  }
  function letGo(): void {
    held.current = null;
  }

  const place: CSSProperties = { left: box.x, top: box.y, width: box.width, height: box.height };
  const measures = { "--reach": `${2 * cropHandleHitRadius + 1}px`, "--size": `${cropHandleSize}px` };
  return (
    <>
      <div className={styles.shade}>
        <div style={place} />
      </div>
      <div
        className={styles.box}
        data-grip="move"
        style={{ ...place, ...measures } as CSSProperties}
        onPointerDown={take}
        onPointerMove={pull}
        onLostPointerCapture={letGo}
      >
        {/* Where two corners are close, the one drawn last is taken. */}
        {["se", "sw", "ne", "nw"].map((corner) => (
          <i key={corner} data-grip={corner} />
        ))}
      </div>
    </>
  );
}
