import { useMemo } from "react";
import { openingFrameInUse, sceneKey } from "../../../common/continuity.ts";
import { buildCharacterPackages } from "../../../common/direct/scene-cast.ts";
import { playableFile, type TakeRecord } from "../../../common/takes.ts";
import { remembered } from "../../kit/remembered.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { useSceneElements } from "../engine/scene-facts.ts";
import { filmRecords } from "../film-records.ts";
import { useDirectRoom, usePresentRun } from "../room-state.ts";
import { useIsFilming } from "../run-progress.ts";
import { useShownTake } from "../takes/shown-take.ts";
import { type CapturableTake, type PickupFrameTab, PickupShotModal } from "./pickup-shot-modal.tsx";
import {
  generatePickupOpeningFrame,
  shootPickupFromPrompt,
  shootPickupFromScriptSelection,
} from "./shoot-pickup.ts";

/** What the dialog starts from when it is opened again, also after a restart. */
const draft = remembered<{
  prompt: string;
  framePath: string | null;
  frameTab: PickupFrameTab;
  film?: string;
}>("qvtr:pickup-state", { prompt: "", framePath: null, frameTab: "bin" });

/** The pickup dialog, with what the room knows for it. It opens over any room. */
export function PickupDialog() {
  const openedFrom = useDirectRoom((state) => state.pickupOpenedFrom);
  return openedFrom !== undefined && <OpenPickupDialog openedFrom={openedFrom} />;
}

function OpenPickupDialog({ openedFrom }: { openedFrom: number | null }) {
  const chosen = useDirectRunStore((state) => state.pickupSceneNumber);
  const film = filmRecords();
  const scene = film.scenes.find(({ number }) => number === (chosen ?? openedFrom));
  const sceneNumber = scene?.number ?? null;
  const filmPath = useProjectStore((state) => state.currentProject?.path) ?? undefined;

  const run = useDirectRunStore((state) => state.actionGeneration);
  const isStarting = usePresentRun((state) => state.isStarting);
  const error = useDirectRoom((state) => state.localError);
  const lastPickup = useDirectRoom((state) => state.pickupSourceVideoPath);
  const isFilming = useIsFilming();
  const shownTake = useShownTake();
  const takes = useTakesStore((state) => state.takes);
  const capturable = useMemo(
    () => capturableTakes(shownTake, sceneNumber, takes),
    [shownTake, sceneNumber, takes],
  );

  const kept = draft.read();
  // A frame of another film has no place in this one.
  const keptFrame = kept.film === filmPath ? kept.framePath : null;
  const continuity = film.sceneContinuity[sceneKey(sceneNumber ?? 0)];
  const ownFrame = openingFrameInUse(continuity) ?? continuity?.anchorFrames?.at(-1);
  const shownFile = playableFile(shownTake);

  return (
    <PickupShotModal
      sceneNumber={sceneNumber}
      castSummary={buildCharacterPackages(film, scene)
        .flatMap(({ actor, characterName }) => (actor ? `${actor.name} as ${characterName}` : []))
        .join(", ")}
      sceneTextBlocks={useSceneElements(sceneNumber ?? 0)}
      initialPrompt={kept.prompt}
      initialFramePath={keptFrame ?? (ownFrame?.imagePath || null)}
      initialFrameTab={shownFile ? "capture" : kept.frameTab}
      sourceVideoPath={lastPickup ?? shownFile}
      capturableTakes={capturable}
      isGenerating={isFilming}
      isStarting={isStarting}
      progressPhase={run?.phase ?? ""}
      progressSegment={
        run?.segment && run.totalSegments ? { current: run.segment, total: run.totalSegments } : undefined
      }
      error={run?.error ?? error}
      onClose={() => useDirectRoom.setState({ pickupOpenedFrom: undefined })}
      onFrameChange={(framePath, frameTab) =>
        draft.write({ ...draft.read(), framePath, frameTab, film: filmPath })
      }
      onShoot={(request) => {
        if (request.prompt.trim()) draft.write({ ...draft.read(), prompt: request.prompt });
        void shootPickupFromPrompt(request, sceneNumber);
      }}
      onShootFromScript={(request) => void shootPickupFromScriptSelection(request, sceneNumber)}
      onGenerateFrame={(prompt) => generatePickupOpeningFrame(prompt, sceneNumber)}
    />
  );
}

/** The take on the monitor first, then those of its scene, then all others. */
function capturableTakes(
  shown: TakeRecord | undefined,
  sceneNumber: number | null,
  takes: readonly TakeRecord[],
): CapturableTake[] {
  const ofScene = takes.filter((take) => take.sceneNumber === sceneNumber);
  return [...new Set([...(shown ? [shown] : []), ...ofScene, ...takes])].flatMap((take) => {
    const filePath = playableFile(take);
    const { id, takeNumber, metadata } = take;
    return filePath
      ? { id, sceneNumber: take.sceneNumber, takeNumber, filePath, fxBadge: metadata.fxBadge }
      : [];
  });
}
