import { useMemo } from "react";
import { Checkbox } from "../../kit/checkbox.tsx";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { filmRecords } from "../film-records.ts";
import { coverageCast, coverageInWords } from "../render-price.ts";
import { useDirectRoom } from "../room-state.ts";
import styles from "./run.module.css";

/** Whether a scene can be filmed from three sides, and whether it will be. */
export function useCoverage(view: number): { isPossible: boolean; isOn: boolean } {
  const script = useScreenplayStore((state) => state.screenplayJSON);
  const scenes = useProductionStore((state) => state.scenes);
  const characters = useProductionStore((state) => state.characters);
  const actors = useCastStore((state) => state.actors);
  const assignments = useCastStore((state) => state.castAssignments);
  const continuity = useProjectStore((state) => state.sceneContinuity);
  const isWanted = useDirectRoom((state) => state.coverageEnabled);
  // biome-ignore lint/correctness/useExhaustiveDependencies: all of this is read from the stores.
  const isPossible = useMemo(
    () => coverageCast(filmRecords(), view).length === 2,
    [view, script, scenes, characters, actors, assignments, continuity],
  );
  return { isPossible, isOn: isPossible && isWanted };
}

export function CoverageMode({ view }: { view: number }) {
  const { isPossible, isOn } = useCoverage(view);
  return (
    <div className={styles.coverage}>
      <Checkbox
        checked={isOn}
        disabled={!isPossible}
        onChange={(coverageEnabled) => useDirectRoom.setState({ coverageEnabled })}
      >
        Coverage Mode
      </Checkbox>
      {!isPossible && <small>Requires at least 2 cast actors</small>}
      {isOn && <small>{`Films ${coverageInWords(filmRecords(), view)} — 3 takes total`}</small>}
    </div>
  );
}
