import { useState } from "react";
import { Button } from "../kit/button.tsx";
import { Chip } from "../kit/chip.tsx";
import { startDrag } from "../kit/drag.ts";
import { DropZone } from "../kit/drop-zone.tsx";
import { isKeyHeld, useKeys } from "../kit/keys.ts";
import { Lightbox } from "../kit/lightbox.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../kit/modal.tsx";
import { EmptyState, ErrorBox } from "../kit/panel.tsx";
import { Picture, pictureChanged } from "../kit/picture.tsx";
import { ResizeHandle, sizeWithin } from "../kit/resize-handle.tsx";
import { Spinner } from "../kit/spinner.tsx";
import { ProgressBar, Steps } from "../kit/steps.tsx";
import { TextField } from "../kit/text-field.tsx";
import { Notice, Toast, Toasts } from "../kit/toast.tsx";
import { longName, Shown, sunset } from "./shown.tsx";

/** Missing, unless the address names one: `showcase.html?picture=/path/to/it.png`. */
const picturePath = new URLSearchParams(location.search).get("picture") ?? "/nowhere.png";

/** Tells which of its keys it heard last. */
function Keys({ label }: { label: string }) {
  const [heard, setHeard] = useState("");
  useKeys({
    j: () => setHeard(isKeyHeld("k") ? "one frame back" : "back"),
    space: () => setHeard("play"),
  });
  useKeys({ "mod+enter": () => setHeard("action") }, { inText: true });
  return <output aria-label={label}>{heard || "J, K with J, Space, Ctrl+Enter"}</output>;
}

export function Surroundings() {
  const [open, setOpen] = useState("");
  const [text, setText] = useState("");
  const [width, setWidth] = useState(120);
  const [picture, setPicture] = useState(1);
  const [dropped, setDropped] = useState("");
  const close = () => setOpen("");
  return (
    <>
      <Shown title="Waiting and wrong">
        <div className="row">
          <Spinner label="Loading" /> <Spinner size={28} />
        </div>
        <Steps
          steps={[
            { label: "Planning the shots", state: "done" },
            { label: "Shooting", state: "active", detail: "Shot 2 of 3" },
            { label: "Dialogue", state: "waiting" },
            { label: "Finishing", state: "failed", detail: "The disk is full" },
          ]}
        />
        <ProgressBar label="Export" value={0.4} />
        <ProgressBar label="Upload" />
        <ErrorBox message="The voice service did not answer." onRetry={close} onDismiss={close} />
        <EmptyState
          icon="film"
          title="No takes yet"
          text="Hit ACTION on a scene and it’ll show up here."
          action={{ label: "Go to a scene", onPress: close }}
        />
      </Shown>

      <Shown title="Pictures and drops">
        <div className="row">
          <Picture path={sunset} alt="Harbour" style={{ width: 130, borderRadius: 6 }} />
          <Picture path={picturePath} alt="Still" style={{ width: 130, height: 73, borderRadius: 6 }} />
          <Button onClick={() => pictureChanged(picturePath)}>The file changed</Button>
        </div>
        <DropZone
          accepts={["files", "actor"]}
          title="Drop photos here"
          text={dropped || "or press to choose"}
          onPress={close}
          onDrop={({ files, actor }) =>
            setDropped(actor ? `Cast: ${actor.id}` : files.map((file) => file.name).join(", "))
          }
        />
        <Chip
          draggable
          onDragStart={(event) =>
            startDrag(event, { actor: { id: "Mara" } }, { shown: ["Mara", "34, female"] })
          }
        >
          Drag Mara
        </Chip>
      </Shown>

      <Shown title="Panels">
        <div className="frame">
          <div style={{ width: sizeWithin([80, 220], width) }} />
          <ResizeHandle label="Left panel" side="left" size={width} range={[80, 220]} onResize={setWidth} />
        </div>
      </Shown>

      <Shown title="Keys">
        <Keys label="Keys" />
      </Shown>

      <Shown title="Over the studio">
        <div className="row">
          {["dialog", "sheet", "my renders", "lightbox", "notice"].map((name) => (
            <Button key={name} onClick={() => setOpen(name)}>
              {name}
            </Button>
          ))}
        </div>
      </Shown>

      <Toasts>
        <Toast
          icon="🎬"
          title="Take ready"
          text={`Scene 1 — ${longName}`}
          action={{ label: "Watch", onPress: () => setOpen("notice") }}
          onDismiss={close}
        />
      </Toasts>

      {open === "dialog" && (
        <Modal label="New Project" onClose={close}>
          <ModalHeader title="New Project" subtitle="Give your film a name." onClose={close} />
          <ModalBody>
            <TextField label="Name" autoFocus value={text} onChange={setText} />
          </ModalBody>
          <ModalFooter>
            <Button tone="quiet" onClick={close}>
              Cancel
            </Button>
            <Button tone="gold" disabled={!text.trim()} onClick={close}>
              Create
            </Button>
          </ModalFooter>
        </Modal>
      )}
      {open === "sheet" && (
        <Modal label="Scene" place="right" width={420} backdrop="stays" onClose={close}>
          <ModalHeader title={longName} onClose={close} />
          <ModalBody>
            {longName}
            <Keys label="Keys of the sheet" />
          </ModalBody>
        </Modal>
      )}
      {open === "my renders" && (
        <Modal label="My Renders" layer="renders" width={760} onClose={close}>
          <ModalHeader title="🎬 My Renders" subtitle="0 takes" onClose={close} />
          <ModalBody>
            <EmptyState text="No renders yet — hit ACTION on a scene and it'll show up here." />
          </ModalBody>
        </Modal>
      )}
      {open === "lightbox" && (
        <Lightbox
          label="Harbour"
          index={picture}
          count={3}
          onNavigate={setPicture}
          onClose={close}
          onEnter={close}
          actions={<Button tone="gold">Choose this image</Button>}
        >
          <Picture path={sunset} alt="Harbour" style={{ width: 1600 }} />
        </Lightbox>
      )}
      {open === "notice" && <Notice text="↩ Restored to 10:42:07 PM · Script saved" onGone={close} />}
    </>
  );
}
