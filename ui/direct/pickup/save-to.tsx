import { memo, useEffect, useRef } from "react";
import { sceneHeadingPattern, shownHeading } from "../../../common/screenplay/headings.ts";
import { Chip } from "../../kit/chip.tsx";
import { useProductionStore } from "../../stores/production.ts";
import styles from "./pickup.module.css";

/** The scene that a pickup shot is for, with those who play in it. */
export const SaveTo = memo(function SaveTo({
  sceneNumber,
  onSaveTo,
  castSummary,
}: {
  sceneNumber: number | null;
  onSaveTo: (sceneNumber: number | null) => void;
  castSummary: string;
}) {
  const scenes = useProductionStore((state) => state.scenes);
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    row.current!.querySelector("[aria-pressed=true]")?.scrollIntoView({ block: "nearest", inline: "center" });
  }, []);
  return (
    <div className={styles.saveTo}>
      <span>Save to</span>
      <div ref={row} role="group" aria-label="Save to">
        <Chip selected={sceneNumber === null} onClick={() => onSaveTo(null)}>
          ⚡ Pickup Shots
        </Chip>
        {scenes.map(({ number, heading }, index) => (
          <Chip key={number} selected={sceneNumber === number} onClick={() => onSaveTo(number)}>
            #{index + 1} {shortened(shownHeading(heading.replace(sceneHeadingPattern, "")))}
          </Chip>
        ))}
      </div>
      {castSummary && <p>{castSummary}</p>}
    </div>
  );
});

/** Dots in place of a single letter would tell less. */
function shortened(place: string): string {
  return place.length > 21 ? `${place.slice(0, 20).trimEnd()}…` : place;
}
