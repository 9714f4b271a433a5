import { useState } from "react";
import { counted } from "../../../common/words.ts";
import { Badge } from "../../kit/chip.tsx";
import { Choices } from "../../kit/choices.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { Rating } from "../../kit/rating.tsx";
import { useRestLater } from "../../kit/rest-later.ts";
import { Signs } from "../../kit/signs.tsx";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { useScenesWithNewTakes } from "../takes/new-takes.ts";
import { pickupsView } from "../takes/scene-takes.ts";
import { Bin, Bins, ImportedFiles, ImportProblem } from "./bins.tsx";
import { useImportedTakes } from "./imported-takes.ts";
import { QueueBar } from "./queue-bar.tsx";
import { SceneStripRow } from "./scene-strip-row.tsx";
import styles from "./scene-strips.module.css";
import { ScenesTab } from "./scenes-tab.tsx";
import { type SceneStripStatus, usePickupCount, useStripStatuses } from "./strip-status.ts";

/** How far each scene is shot. Scenes are prepared here, queued, and dragged to the monitor. */
export function SceneStripsPanel() {
  const film = useProjectStore((state) => state.currentProject?.id);
  // Bins and marks are those of one film.
  return <StripsPanel key={film} />;
}

type Filter = "all" | "done" | "needs-takes" | "flagged";

const filters = [
  { id: "all", label: "All" },
  { id: "done", label: <Sign rating="green" word="Done" /> },
  { id: "needs-takes", label: <Sign rating="unrated" word="Needs" /> },
  { id: "flagged", label: <Sign rating="red" word="Flagged" /> },
] as const;

const passes: Record<Filter, (status: SceneStripStatus) => boolean> = {
  all: () => true,
  done: ({ greenTakes }) => greenTakes > 0,
  "needs-takes": ({ greenTakes }) => greenTakes === 0,
  flagged: ({ redTakes }) => redTakes > 0,
};

function StripsPanel() {
  const scenes = useProductionStore((state) => state.scenes);
  const [filter, setFilter] = useState<Filter>("all");
  const statusOf = useStripStatuses();
  const withNewTakes = useScenesWithNewTakes();
  const imports = useImportedTakes();
  const firstToQueue = useFirstToQueue();
  const strips = scenes
    .map((scene, index) => ({ scene, shown: index + 1, status: statusOf(scene.number) }))
    .filter(({ status }) => passes[filter](status));
  const inSight = useRestLater(strips);
  return (
    <div className={styles.panel}>
      <ScenesTab />
      <div className={styles.scroll}>
        <FixedStrips imports={imports} />
        <ImportProblem imports={imports} />
        {strips.length === 0 ? (
          <EmptyState
            icon="film"
            title={filter === "all" ? "No scenes yet" : "No scenes match this filter"}
          />
        ) : (
          <>
            <Hint />
            <ol className={styles.strips}>
              {inSight.map(({ scene, shown, status }) => (
                <SceneStripRow
                  key={scene.number}
                  {...{ scene, shown, status }}
                  mayQueue={shown >= firstToQueue}
                  isReady={withNewTakes.has(scene.number)}
                  onVideo={(path) => void imports.addToScene(path, scene.number)}
                />
              ))}
            </ol>
          </>
        )}
      </div>
      <QueueBar />
      <div className={styles.filters}>
        <Choices label="Show" choices={filters} chosen={filter} onChoose={setFilter} />
      </div>
    </div>
  );
}

/** Scenes below the selected one can follow it in its next take; below a bin all can. */
function useFirstToQueue(): number {
  const scenes = useProductionStore((state) => state.scenes);
  const selected = useProjectStore((state) => state.selectedSceneNumber);
  if (!selected) return Number.POSITIVE_INFINITY;
  if (selected < 0) return 1;
  const place = scenes.findIndex(({ number }) => number === selected);
  return place < 0 ? Number.POSITIVE_INFINITY : place + 2;
}

function FixedStrips({ imports }: { imports: ReturnType<typeof useImportedTakes> }) {
  const pickups = usePickupCount();
  const { files, isOpen, toggle } = imports;
  const count = files.length;
  return (
    <Bins>
      <Bin
        bin="pickups"
        icon="camera"
        title="PICKUP SHOT"
        text={pickups > 0 ? counted(pickups, "take") : "Click to shoot a quick take"}
        onText={pickups > 0 ? showPickups : undefined}
        end={<Badge>Quick Take</Badge>}
        onPress={() => useDirectRunStore.getState().incrementTriggerPickupModal()}
        dragged={["⚡ Pickup Shots"]}
      />
      <Bin
        bin="imports"
        icon="download"
        title="IMPORTED TAKES"
        text={`${count > 0 ? counted(count, "video") : "Import outside video"} · drag bin to monitor`}
        end={count > 0 && <span>{count}</span>}
        isOpen={isOpen}
        onPress={toggle}
        dragged={["IMPORTS BIN", "📥 Imported Takes"]}
      />
      {isOpen && <ImportedFiles imports={imports} hint="Drag any video onto a scene to add it as a take" />}
    </Bins>
  );
}

/** Those of all scenes, on the monitor. */
export function showPickups(): void {
  const { setAppMode, setSelectedScene } = useProjectStore.getState();
  setAppMode("direct");
  setSelectedScene(pickupsView);
}

function Hint() {
  const isSelected = useProjectStore((state) => state.selectedSceneNumber !== null);
  const isQueueEmpty = useScreenplayStore((state) => state.chainedSceneNumbers.length === 0);
  const words = !isSelected
    ? "Click a scene to view · Drag to monitor"
    : isQueueEmpty && "☐ Check scenes below to queue for generation";
  return (
    words && (
      <p className={styles.hint}>
        <Signs>{words}</Signs>
      </p>
    )
  );
}

function Sign({ rating, word }: { rating: string; word: string }) {
  return (
    <span className={styles.sign}>
      <Rating rating={rating} size={10} worded />
      {word}
    </span>
  );
}
