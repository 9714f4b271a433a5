import { useState } from "react";
import { Button } from "../kit/button.tsx";
import { startDrag } from "../kit/drag.ts";
import { ImageSlot } from "../kit/image-slot.tsx";
import { Picture } from "../kit/picture.tsx";
import { PictureGrid } from "../kit/picture-grid.tsx";
import { RunCard } from "../kit/run-card.tsx";
import type { Step } from "../kit/steps.tsx";
import { longName, Shown, sunset } from "./shown.tsx";

const steps: Step[] = [
  { label: "Preparing Cast…", state: "done" },
  { label: "Planning Segments…", state: "done" },
  { label: "Shooting…", state: "active" },
  { label: "Finalizing…", state: "waiting" },
];
const coverage: Step[] = [
  { label: "Master", state: "done" },
  { label: "Single — Mara", state: "active", count: "planning…" },
  { label: "Single — Jon", state: "waiting", count: "queued" },
];
const failed: Step[] = [
  { label: "Planning", state: "done" },
  { label: "Shooting", state: "failed", detail: "The engine refused the opening frame." },
];

export function Working() {
  const [picture, setPicture] = useState<string | null>(sunset);

  return (
    <>
      <Shown title="Running jobs" wide>
        <RunCard
          steps={steps}
          part={{ number: 1, of: 2 }}
          note="Go work on other scenes — we'll show the take when it's ready."
        />
        <RunCard title={`Filming ${longName}`} steps={steps} part={{ number: 2, of: 2 }} />
        <div className="row" style={{ alignItems: "start" }}>
          <div style={{ width: 300 }}>
            <RunCard title="Filming Coverage" steps={coverage} />
          </div>
          <div style={{ width: 300 }}>
            <RunCard title="Take 4" steps={failed} />
          </div>
        </div>
      </Shown>

      <Shown title="Picture slots">
        <div style={{ display: "grid", gridTemplateColumns: "1fr 1fr", gap: 8 }}>
          <ImageSlot
            label="Location"
            picture={picture}
            onPress={() => {}}
            tip="Click to enlarge"
            onRemove={() => setPicture(null)}
            accepts={["picture"]}
            onDrop={(drop) => drop.picture && setPicture(drop.picture)}
            empty="drop one here"
          />
          <ImageSlot label="Opening frame" empty="generate, choose, or drag & drop" onPress={() => {}} />
          <ImageSlot label="Look" waiting="Generating…" />
          <ImageSlot label="Look, again" picture={sunset} waiting="Generating opening frame…" />
          <ImageSlot label="Refused" error="The picture was refused: it shows a known person." />
          <ImageSlot label="Refused again" picture={sunset} error={`${longName}. ${longName}`} />
        </div>
        <div style={{ display: "grid", gridTemplateColumns: "repeat(5, 1fr)", gap: 6 }}>
          {["#f87171", "#7dd3fc", "var(--gold)"].map((colour) => (
            <ImageSlot
              key={colour}
              label="Reference"
              aspect={1}
              colour={colour}
              picture={sunset}
              draggable
              onDragStart={(event) => startDrag(event, { picture: sunset })}
            />
          ))}
          <ImageSlot label="Reference" aspect={1} onPress={() => {}} />
          <ImageSlot label="Reference" aspect={1} onPress={() => {}} />
        </div>
        <Button size="small" onClick={() => setPicture(sunset)}>
          Fill it again
        </Button>
      </Shown>

      <Shown title="Many pictures">
        <div style={{ height: 240, overflow: "auto" }}>
          <PictureGrid
            label="Two thousand pictures"
            items={pictures}
            keyOf={String}
            least={72}
            foot={16}
            draw={(number) => (
              <>
                <Picture path={sunset} alt="" style={{ width: "100%", borderRadius: 4 }} />
                <small>{number}</small>
              </>
            )}
          />
        </div>
      </Shown>
    </>
  );
}

const pictures = Array.from({ length: 2000 }, (_, number) => number + 1);
