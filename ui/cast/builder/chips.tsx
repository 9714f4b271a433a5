import { type CSSProperties, type DragEvent, useState } from "react";
import { useStore } from "zustand";
import { actingInfluences } from "../../../common/acting-influences.ts";
import { startDrag } from "../../kit/drag.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Signs } from "../../kit/signs.tsx";
import type { Creation } from "../create/creation.ts";
import { useCreationPanel } from "../create/panel.ts";
import * as words from "../vocabulary.ts";
import styles from "./builder.module.css";
import { playChipClick } from "./chip-click.ts";

/** Everything an actor can be built from, in groups that belong together. */
const palette: { title: string; chips: string[] }[][] = [
  actingInfluences.map(({ group, influences }) => ({
    title: group,
    chips: influences.map(({ name }) => name),
  })),
  [{ title: "Training Method", chips: words.actingMethods }],
  [
    { title: "Build", chips: words.bodyBuilds },
    { title: "Height", chips: words.heightOptions },
  ],
  [
    { title: "Accent", chips: words.accentOptions },
    { title: "Voice Quality", chips: words.voiceQualities },
  ],
  Object.entries(words.distinguishingFeatures).map(([title, chips]) => ({ title, chips })),
  [{ title: "Vibe", chips: words.archetypes }],
];

function place({ builder }: Creation, chip: string): void {
  const { chips } = builder.getState();
  if (chips.includes(chip)) return;
  builder.setState({ chips: [...chips, chip] });
  playChipClick();
}

function remove({ builder }: Creation, chip: string): void {
  builder.setState(({ chips }) => ({ chips: chips.filter((each) => each !== chip) }));
}

/** The actor, whom chips are dropped on. */
export function ActorZone() {
  const { creation } = useCreationPanel();
  const chips = useStore(creation.builder, (state) => state.chips);
  const { isOver, zone } = useDrop({
    accepts: ["chip"],
    effect: "move",
    onDrop: ({ chip }) => chip && place(creation, chip),
  });
  return (
    <section {...zone} className={styles.actor} aria-label="The actor">
      <svg viewBox="0 0 120 150" aria-hidden>
        <path d="M60 12c15 0 25 12 25 30 0 12-4 24-11 31v10c0 5 3 8 10 10 16 5 27 14 31 57H5c4-43 15-52 31-57 7-2 10-5 10-10V73c-7-7-11-19-11-31 0-18 10-30 25-30" />
      </svg>
      {isOver ? (
        <p>
          <Signs>✦</Signs> drop it!
        </p>
      ) : (
        chips.length === 0 && (
          <p>
            drag chips from
            <br />
            the right →
          </p>
        )
      )}
      <div className={styles.placed}>
        {chips.map((chip) => (
          <PlacedChip key={chip} chip={chip} onRemove={() => remove(creation, chip)} />
        ))}
      </div>
    </section>
  );
}

export function Palette() {
  const { creation } = useCreationPanel();
  const placed = useStore(creation.builder, (state) => state.chips);
  const { zone } = useDrop({
    accepts: ["placedChip"],
    effect: "move",
    onDrop: ({ placedChip }) => placedChip && remove(creation, placedChip),
  });
  return (
    <section {...zone} className={styles.palette} aria-label="Ingredients">
      {palette.map((group) => (
        <div key={group[0]!.title} className={styles.group}>
          {group.map(({ title, chips }) => {
            const left = chips.filter((chip) => !placed.includes(chip));
            return (
              left.length > 0 && (
                <section key={title}>
                  <h2>{title}</h2>
                  {left.map((chip) => (
                    <PaletteChip key={chip} chip={chip} onPlace={() => place(creation, chip)} />
                  ))}
                </section>
              )
            );
          })}
        </div>
      ))}
    </section>
  );
}

function PaletteChip({ chip, onPlace }: { chip: string; onPlace: () => void }) {
  return (
    <button
      type="button"
      className={styles.chip}
      data-tip="Drag onto the actor"
      onClick={onPlace}
      {...useChipDrag({ chip })}
    >
      {chip}
    </button>
  );
}

function PlacedChip({ chip, onRemove }: { chip: string; onRemove: () => void }) {
  const [isLeaving, setLeaving] = useState(false);
  return (
    <button
      type="button"
      className={styles.placedChip}
      style={{ "--chip": words.chipColor(chip) } as CSSProperties}
      data-tip="Drag back to palette or click to remove"
      data-leaving={isLeaving ? "" : undefined}
      onClick={() => setLeaving(true)}
      onAnimationEnd={() => isLeaving && onRemove()}
      {...useChipDrag({ placedChip: chip })}
    >
      <span>{chip}</span>
      <Icon name="close" size={10} />
    </button>
  );
}

/** The chip itself hangs on the pointer. */
function useChipDrag(thing: { chip: string } | { placedChip: string }) {
  const [isDragged, setDragged] = useState(false);
  return {
    draggable: true,
    "data-dragged": isDragged ? "" : undefined,
    onDragStart(event: DragEvent<HTMLElement>) {
      const { currentTarget, dataTransfer } = event;
      startDrag(event, thing, { effect: "move" });
      dataTransfer.setDragImage(currentTarget, currentTarget.offsetWidth / 2, currentTarget.offsetHeight / 2);
      setDragged(true);
    },
    onDragEnd: () => setDragged(false),
  };
}
