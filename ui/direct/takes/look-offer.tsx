import { Button } from "../../kit/button.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { useDirectRoom } from "../room-state.ts";

/** A great take of the key scene can set the look of the whole film. */
export function LookOffer() {
  const offer = useDirectRoom((state) => state.lookOffer);
  if (!offer) return null;
  const close = () => useDirectRoom.setState({ lookOffer: null });
  return (
    <Modal label="Lock Your Film's Look?" onClose={close}>
      <ModalHeader title="⭐ Lock Your Film's Look?" />
      <ModalBody>
        <p>This take will become the visual reference for your entire film.</p>
        <small>
          Every scene you shoot will be matched to this lighting, colour grade, and style. You can always
          re-lock later by rating another take GREEN on the Key Scene.
        </small>
      </ModalBody>
      <ModalFooter>
        <Button tone="quiet" onClick={close}>
          Keep Shooting
        </Button>
        <Button
          tone="gold"
          autoFocus
          onClick={() => {
            useProjectStore.getState().setKeySceneFrames(offer);
            console.log("[director] Key scene look LOCKED — reference frames saved");
            close();
          }}
        >
          Lock It ✅
        </Button>
      </ModalFooter>
    </Modal>
  );
}
