import { useState } from "react";
import { Button, IconButton } from "../kit/button.tsx";
import { Checkbox, Toggle } from "../kit/checkbox.tsx";
import { Badge, Chip } from "../kit/chip.tsx";
import { MenuButton, type MenuLines } from "../kit/menu.tsx";
import { Picture } from "../kit/picture.tsx";
import { Select } from "../kit/select.tsx";
import { Slider } from "../kit/slider.tsx";
import { Tabs } from "../kit/tabs.tsx";
import { TextArea, TextField } from "../kit/text-field.tsx";
import { Tile } from "../kit/tile.tsx";
import { longName, Shown, sunset } from "./shown.tsx";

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
  {
    heading: "Move to Track",
    choices: [
      { label: "V2", colour: "var(--picture-2)", worded: true },
      { label: "A1", colour: "var(--speech)", worded: true },
      { label: "A2", colour: "var(--music)", worded: true },
    ],
  },
  {
    heading: "Color Label",
    choices: [
      { label: "None", colour: "#4b5563", checked: true },
      { label: "Red", colour: "#ef4444", checked: false },
      { label: "Green", colour: "#22c55e", checked: false },
    ],
  },
  "separator",
  { label: "Delete take", icon: "trash", tone: "danger" },
];

export function Controls() {
  const [text, setText] = useState("");
  const [mode, setMode] = useState("direct");
  const [look, setLook] = useState("noir");
  const [seconds, setSeconds] = useState(8);
  const [ticked, setTicked] = useState(true);
  return (
    <>
      <Shown title="Buttons">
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
      </Shown>

      <Shown title="Choices">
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
          <Chip disabled>1:1</Chip>
          <Badge>Custom style</Badge>
          <Badge colour="var(--green)">Good</Badge>
        </div>
        <Chip>{longName}</Chip>
        <div className="row">
          {[
            ["noir", "Noir", "Hard light, deep shadow"],
            ["western", "Western", "Dust and golden hour"],
          ].map(([id = "", title, words]) => (
            <Tile key={id} title={title} text={words} selected={look === id} onClick={() => setLook(id)} />
          ))}
          <Tile title="Harbour" picture={<Picture path={sunset} alt="Harbour at dusk" />} />
          <Tile title="Not here" text="Needs a reference" disabled />
        </div>
      </Shown>

      <Shown title="Fields">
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
      </Shown>
    </>
  );
}
