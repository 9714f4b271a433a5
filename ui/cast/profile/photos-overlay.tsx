import { useState } from "react";
import { uniqueTime } from "../../../common/identifiers.ts";
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { tellUser } from "../../kit/ask.tsx";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { Lightbox } from "../../kit/lightbox.tsx";
import { Modal, ModalBody, ModalHeader } from "../../kit/modal.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { noFaceComing } from "../create/coming.ts";
import { viewName } from "../view-name.ts";
import styles from "./profile.module.css";

/** All pictures of an actor. Only a real person's are chosen by hand. */
export function PhotosOverlay({ actor, onClose }: { actor: Actor; onClose: () => void }) {
  const [enlarged, setEnlarged] = useState<number | null>(null);
  const isReal = actor.creationMethod === "real-person";
  const gallery = galleryOf(actor);
  const shown = enlarged === null ? undefined : gallery[enlarged];
  const { updateActor } = useCastStore.getState();
  const [isChoosing, setChoosing] = useState(false);
  const add = () => setChoosing(true);
  return (
    <Modal label={`Photos — ${actor.name}`} width={640} onClose={onClose}>
      <ModalHeader title={`Photos — ${actor.name}`} onClose={onClose}>
        {isReal && (
          <Button size="small" icon="plus" onClick={add}>
            Add Photo
          </Button>
        )}
      </ModalHeader>
      <ModalBody>
        {gallery.length === 0 && (
          <EmptyState
            icon="image"
            title="No photos yet"
            action={isReal ? { label: "+ Add First Photo", onPress: add } : undefined}
          />
        )}
        <ul className={styles.photos}>
          {gallery.map(({ label, path }, index) => (
            <li key={path}>
              <button type="button" aria-label={`Enlarge ${label}`} onClick={() => setEnlarged(index)}>
                <Picture path={path} alt={label} loading="lazy" />
              </button>
              <span>
                {label}
                {path === actor.headshotPath && <Badge colour="var(--green)">Active</Badge>}
              </span>
              {isReal && path !== actor.headshotPath && (
                <Button
                  size="small"
                  onClick={() => {
                    updateActor(actor.id, { ...noFaceComing, headshotPath: path }, "Set headshot");
                    onClose();
                  }}
                >
                  Set as Headshot
                </Button>
              )}
            </li>
          ))}
          {isReal && gallery.length > 0 && (
            <li>
              <Button icon="plus" className={styles.addPhoto} onClick={add}>
                Add Photo
              </Button>
            </li>
          )}
        </ul>
      </ModalBody>
      {shown && (
        <Lightbox
          label={shown.label}
          index={enlarged!}
          count={gallery.length}
          onNavigate={setEnlarged}
          onClose={() => setEnlarged(null)}
        >
          <Picture path={shown.path} alt={shown.label} />
        </Lightbox>
      )}
      {isChoosing && (
        <ChooseImageDialog
          onSelect={(path) => void addPhoto(actor.id, path)}
          onClose={() => setChoosing(false)}
        />
      )}
    </Modal>
  );
}

/** The headshot first, and no picture twice. */
export function galleryOf({ headshotPath, generatedImages = [] }: Actor): { label: string; path: string }[] {
  const headshot = headshotPath ? [{ label: "Headshot", path: headshotPath }] : [];
  const others = generatedImages
    // A pack of views begins with a copy of the headshot.
    .filter(({ type, path }) => path !== headshotPath && !(headshotPath && type === "headshot"))
    .map(({ type, path }) => ({ label: viewName(type), path }));
  return [...headshot, ...others];
}

/** The studio keeps a copy: whatever happens to the photo, or to the film that it is from, the actor has it. */
async function addPhoto(actorId: string, srcPath: string): Promise<void> {
  const copy = await bridge()!.imageSaveToProject({ srcPath }).catch(failure);
  if (!copy.success) return void tellUser("The photo can't be added.", copy.error);
  const { actors, updateActor } = useCastStore.getState();
  const pictures = actors.find(({ id }) => id === actorId)?.generatedImages ?? [];
  const photo = { type: `photo_${uniqueTime()}`, path: copy.filePath };
  updateActor(actorId, { generatedImages: [...pictures, photo] }, "Added reference photo");
}
