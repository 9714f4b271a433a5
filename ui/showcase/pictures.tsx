import { useState } from "react";
import { Button } from "../kit/button.tsx";
import { ChooseImageDialog } from "../pictures/choose-image-dialog.tsx";
import { CropFrameDialog } from "../pictures/crop-frame-dialog.tsx";
import { ImageSlotCard } from "../pictures/image-slot-card.tsx";
import { longName, Shown, sunset } from "./shown.tsx";

/** A file to crop: `showcase.html?picture=/path/to/it.png`. */
const file = new URLSearchParams(location.search).get("picture") ?? sunset;

export function Pictures() {
  const [open, setOpen] = useState("");
  const [chosen, setChosen] = useState<string[]>([]);
  const [picture, setPicture] = useState<string | null>(sunset);
  const close = () => setOpen("");
  const slot = {
    onRenderAgain: () => setPicture(sunset),
    onClear: () => setPicture(null),
    onPick: setPicture,
    onUpload: () => setOpen("choose one"),
    onChooseFromCreate: () => setOpen("choose one"),
    onDropImage: setPicture,
  };
  return (
    <Shown title="Choosing pictures">
      <div className="row">
        {["choose one", "enlarge to choose", "choose several", "crop"].map((name) => (
          <Button
            key={name}
            onClick={() => {
              setChosen([]);
              setOpen(name);
            }}
          >
            {name}
          </Button>
        ))}
      </div>
      <output aria-label="Chosen">{chosen.join("\n")}</output>
      <div style={{ display: "grid", gridTemplateColumns: "1fr 1fr", gap: 8, width: 288 }}>
        <ImageSlotCard
          {...slot}
          step="Step 1"
          label="Location"
          imagePath={picture}
          previousRenders={[sunset]}
        />
        <ImageSlotCard {...slot} label={longName} onRemove={close} />
        <ImageSlotCard {...slot} label="Mara" busy imagePath={sunset} />
        <ImageSlotCard {...slot} label="Jon" error="The picture was refused: it shows a known person." />
      </div>
      {open.includes("choose") && (
        <ChooseImageDialog
          enlargeToChoose={open.startsWith("enlarge")}
          multiSelect={open.endsWith("several")}
          onSelect={(path) => setChosen((before) => [...before, path])}
          onClose={close}
        />
      )}
      {open === "crop" && (
        <CropFrameDialog
          src={file}
          sourcePath={file}
          aspectRatio="2.39:1"
          onClose={close}
          onUse={(path) => {
            setChosen([path]);
            close();
          }}
        />
      )}
    </Shown>
  );
}
