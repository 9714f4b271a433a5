import { useState } from "react";
import { referenceViews } from "../../../common/cast.ts";
import { Button } from "../../kit/button.tsx";
import { Lightbox } from "../../kit/lightbox.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { usePortraitPrices } from "../create/portrait-price.ts";
import { askForViews, type Face, redoView, useViewsOf } from "../create/views.ts";
import { viewName } from "../view-name.ts";
import styles from "./describe.module.css";

/** The accepted face from all sides. */
export function ReferenceGallery({ face, onClose }: { face: Face; onClose: () => void }) {
  const { images, isComing, error } = useViewsOf(face.headshotPath);
  const missing =
    images.length > 1 ? referenceViews.filter((view) => !images.some(({ type }) => type === view)) : [];
  const [enlarged, setEnlarged] = useState<number | null>(null);
  const shown = enlarged === null ? undefined : images[enlarged];
  return (
    <Modal label="Reference Images" width={760} onClose={onClose}>
      <ModalHeader title="Reference Images" onClose={onClose} />
      <ModalBody>
        {error && <ErrorBox message={error} />}
        {!isComing && images.length <= 1 && (
          <ErrorBox
            message="The other views of this face could not be made."
            onRetry={() => void askForViews(face)}
          />
        )}
        <ul className={styles.views}>
          {isComing &&
            ["headshot", ...referenceViews].map((type) => (
              <li key={type} className={styles.view}>
                <span>
                  <Spinner />
                  Generating…
                </span>
                {viewName(type)}
              </li>
            ))}
          {images.map(({ type, path }, index) => (
            <li key={type} className={styles.view}>
              <button type="button" data-tip="View" onClick={() => setEnlarged(index)}>
                <Picture path={path} alt={viewName(type)} />
              </button>
              {viewName(type)}
              {type !== "headshot" && <TakeButton face={face} type={type} label="Redo" />}
            </li>
          ))}
          {missing.map((type) => (
            <li key={type} className={styles.view}>
              <span>Not there yet</span>
              {viewName(type)}
              <TakeButton face={face} type={type} label="Generate" />
            </li>
          ))}
        </ul>
      </ModalBody>
      <ModalFooter>
        <Button onClick={onClose}>Close</Button>
      </ModalFooter>
      {shown && (
        <Lightbox
          label={viewName(shown.type)}
          index={enlarged!}
          count={images.length}
          onNavigate={setEnlarged}
          onClose={() => setEnlarged(null)}
        >
          <Picture path={shown.path} alt={viewName(shown.type)} />
        </Lightbox>
      )}
    </Modal>
  );
}

function TakeButton({ face, type, label }: { face: Face; type: string; label: string }) {
  const { redoing } = useViewsOf(face.headshotPath);
  const prices = usePortraitPrices();
  return (
    <Button
      size="small"
      icon="refresh"
      waiting={type === redoing}
      disabled={Boolean(redoing) && type !== redoing}
      data-tip={prices.one}
      onClick={() => void redoView(face, type)}
    >
      {type === redoing ? "Generating…" : label}
    </Button>
  );
}
