import "./start.ts";
import "./showcase.css";
import { type ReactNode, useState } from "react";
import { createRoot } from "react-dom/client";
import { Button, IconButton } from "./button.tsx";
import { Checkbox, Toggle } from "./checkbox.tsx";
import { Badge, Chip } from "./chip.tsx";
import { startDrag } from "./drag.ts";
import { DropZone } from "./drop-zone.tsx";
import { isKeyHeld, useKeys } from "./keys.ts";
import { Lightbox } from "./lightbox.tsx";
import { MenuButton, type MenuLines } from "./menu.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "./modal.tsx";
import { EmptyState, ErrorBox, PanelHeading } from "./panel.tsx";
import { Picture, pictureChanged } from "./picture.tsx";
import { ResizeHandle, sizeWithin } from "./resize-handle.tsx";
import { Select } from "./select.tsx";
import { Slider } from "./slider.tsx";
import { Spinner } from "./spinner.tsx";
import { ProgressBar, Steps } from "./steps.tsx";
import { Tabs } from "./tabs.tsx";
import { TextArea, TextField } from "./text-field.tsx";
import { Tile, Tiles } from "./tile.tsx";
import { Notice, Toast, Toasts } from "./toast.tsx";

/** Every building block in all its states, for those who build screens with them: `npm run dev`, then
 *  http://127.0.0.1:5173/kit/showcase.html. It is no part of the studio. */

const longName = "EXT. HARBOUR OF THE OLD FISHING VILLAGE BEHIND THE LIGHTHOUSE - JUST BEFORE DAWN";
const sunset = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90"><defs><radialGradient id="s" cx=".7" cy=".2" r="1"><stop stop-color="#f5a94a"/><stop offset=".3" stop-color="#b5502b"/><stop offset="1" stop-color="#0b0b18"/></radialGradient></defs><path fill="url(#s)" d="M0 0h160v90H0z"/></svg>`,
)}`;

/** Missing, unless the address names one: `showcase.html?picture=/path/to/it.png`. */
const picturePath = new URLSearchParams(location.search).get("picture") ?? "/nowhere.png";

const takeLines: MenuLines = [
  { label: "Watch", icon: "play", keys: "Space" },
  { label: "Rename…", icon: "edit" },
  {
    label: "Rate",
    lines: [
      { label: "Good", checked: true },
      { label: "Maybe", checked: false },
      "separator",
      { label: "Bad" },
    ],
  },
  { label: "Copy to another scene", disabled: true },
  "separator",
  { label: "Delete take", icon: "trash", tone: "danger" },
];

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <PanelHeading title={title} />
      {children}
    </section>
  );
}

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

function Showcase() {
  const [open, setOpen] = useState("");
  const [text, setText] = useState("");
  const [mode, setMode] = useState("direct");
  const [look, setLook] = useState("noir");
  const [seconds, setSeconds] = useState(8);
  const [ticked, setTicked] = useState(true);
  const [width, setWidth] = useState(120);
  const [picture, setPicture] = useState(1);
  const [dropped, setDropped] = useState("");
  const close = () => setOpen("");

  return (
    <main className="showcase">
      <Section title="Buttons">
        <div className="row">
          <Button tone="gold">Shoot</Button>
          <Button icon="refresh">Try again</Button>
          <Button tone="quiet">Cancel</Button>
          <Button tone="danger" icon="trash">
            Delete
          </Button>
        </div>
        <div className="row">
          <Button tone="gold" disabled>
            Shoot
          </Button>
          <Button disabled>Try again</Button>
          <Button tone="gold" waiting>
            Shooting…
          </Button>
          <Button waiting>Saving…</Button>
        </div>
        <div className="row">
          <Button size="small">Small</Button>
          <IconButton icon="gear" label="Style settings" />
          <IconButton icon="star" label="Key scene" aria-pressed />
          <IconButton icon="undo" label="Undo" disabled />
          <IconButton icon="refresh" label="Refreshing" waiting />
          <MenuButton label="Take" lines={takeLines} />
          <MenuButton label="More" lines={takeLines} icon="plus">
            Add
          </MenuButton>
        </div>
        <Button size="large" tone="gold">
          ACTION
        </Button>
        <Button>{longName}</Button>
      </Section>

      <Section title="Choices">
        <Tabs
          label="Mode"
          selected={mode}
          onSelect={setMode}
          tabs={[
            { id: "write", label: "WRITE" },
            { id: "create", label: "CREATE" },
            { id: "direct", label: "DIRECT" },
          ]}
        />
        <Tabs
          label="Source"
          look="line"
          selected={mode}
          onSelect={setMode}
          tabs={[
            { id: "write", label: "Renders" },
            { id: "direct", label: "Captures" },
            { id: "none", label: "Takes", disabled: true },
          ]}
        />
        <div className="row">
          <Chip>16:9</Chip>
          <Chip selected>2.39:1</Chip>
          <Chip selected colour="var(--violet)">
            Dreamy
          </Chip>
          <Chip disabled>1:1</Chip>
          <Badge>Custom style</Badge>
          <Badge colour="var(--green)">Good</Badge>
        </div>
        <Chip>{longName}</Chip>
        <Tiles>
          {[
            ["noir", "Noir", "Hard light, deep shadow"],
            ["western", "Western", "Dust and golden hour"],
          ].map(([id = "", title, words]) => (
            <Tile key={id} title={title} text={words} selected={look === id} onClick={() => setLook(id)} />
          ))}
          <Tile title="Harbour" picture={<Picture path={sunset} alt="Harbour at dusk" />} />
          <Tile title="Not here" text="Needs a reference" disabled />
        </Tiles>
      </Section>

      <Section title="Fields">
        <TextField
          label="Name"
          placeholder="Project name"
          value={text}
          onChange={setText}
          hint="Also the file’s name"
        />
        <TextField label="E-mail" value="nobody" onChange={setText} error="This is not an e-mail address." />
        <TextField label="Locked" value={longName} onChange={setText} disabled />
        <TextArea
          label="Direction for next take"
          rows={2}
          placeholder="What do you want different?"
          value={text}
          onChange={setText}
        />
        <Select
          label="Frame"
          value={look}
          onChange={setLook}
          options={[
            { value: "noir", label: "Noir" },
            { value: "western", label: "Western" },
            { value: "long", label: longName },
            { value: "none", label: "Documentary", disabled: true },
          ]}
        />
        <Slider
          label="Length"
          value={seconds}
          min={3}
          max={15}
          shown={`${seconds} s`}
          ends={["Quick", "Slow"]}
          onChange={setSeconds}
        />
        <Checkbox checked={ticked} onChange={setTicked}>
          Include a soundtrack
        </Checkbox>
        <Checkbox checked={false} partly onChange={setTicked}>
          All scenes
        </Checkbox>
        <Toggle checked={ticked} onChange={setTicked}>
          Live writing
        </Toggle>
        <Toggle checked={!ticked} onChange={() => setTicked(!ticked)} disabled>
          Coverage
        </Toggle>
      </Section>

      <Section title="Waiting and wrong">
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
      </Section>

      <Section title="Pictures and drops">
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
      </Section>

      <Section title="Panels">
        <div className="frame">
          <div style={{ width: sizeWithin([80, 220], width) }} />
          <ResizeHandle label="Left panel" side="left" size={width} range={[80, 220]} onResize={setWidth} />
        </div>
      </Section>

      <Section title="Keys">
        <Keys label="Keys" />
      </Section>

      <Section title="Over the studio">
        <div className="row">
          {["dialog", "sheet", "my renders", "lightbox", "notice"].map((name) => (
            <Button key={name} onClick={() => setOpen(name)}>
              {name}
            </Button>
          ))}
        </div>
      </Section>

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
    </main>
  );
}

createRoot(document.getElementById("root")!).render(<Showcase />);
