import { useLayoutEffect, useMemo } from "react";
import { buildCharacterPackages } from "../../../common/direct/scene-cast.ts";
import { playableFile, type TakeRecord } from "../../../common/takes.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { useWaitingWords } from "../awaited-pictures.ts";
import { useSceneElements } from "../engine/scene-facts.ts";
import { filmRecords } from "../film-records.ts";
import { useCurrentRun, useDirectRoom } from "../room-state.ts";
import { useIsFilming, useTakeTrouble } from "../run-progress.ts";
import { pickupsView } from "../takes/scene-takes.ts";
import { useShownTake } from "../takes/shown-take.ts";
import { firstFrame, pickupDraft, useOpeningFrame } from "./opening-frame.ts";
import { PickupShotModal } from "./pickup-shot-modal.tsx";
import { shootPickupFromPrompt, shootPickupFromScriptSelection } from "./shoot-pickup.ts";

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

  const run = useDirectRunStore((state) => state.actionGeneration);
  const isStarting = useCurrentRun((state) => state.isStarting);
  const trouble = useTakeTrouble(sceneNumber ?? pickupsView).error;
  const error = useDirectRoom((state) => state.localError) ?? trouble ?? null;
  const lastPickup = useDirectRoom((state) => state.pickupSourceVideoPath);
  const isFilming = useIsFilming();
  const shownTake = useShownTake();
  const takes = useTakesStore((state) => state.takes);
  const capturable = useMemo(
    () => capturableTakes(shownTake, sceneNumber, takes),
    [shownTake, sceneNumber, takes],
  );
  const shownFile = playableFile(shownTake);

  // biome-ignore lint/correctness/useExhaustiveDependencies: from then on the film-maker chooses it.
  useLayoutEffect(() => {
    const { frameTab } = pickupDraft.read();
    useOpeningFrame.setState({ path: firstFrame(sceneNumber), tab: shownFile ? "capture" : frameTab });
  }, []);

  return (
    <PickupShotModal
      sceneNumber={sceneNumber}
      onSaveTo={(number) => {
        // The frame of one scene has no place in another, unless somebody chose it.
        if (useOpeningFrame.getState().path === firstFrame(sceneNumber)) {
          useOpeningFrame.setState({ path: firstFrame(number) });
        }
        useDirectRunStore.getState().setPickupSceneNumber(number);
        useDirectRoom.setState({ pickupOpenedFrom: null });
      }}
      castSummary={buildCharacterPackages(film, scene)
        .flatMap(({ actor, characterName }) => (actor ? `${actor.name} as ${characterName}` : []))
        .join(", ")}
      sceneTextBlocks={useSceneElements(sceneNumber ?? 0)}
      initialPrompt={pickupDraft.read().prompt}
      sourceVideoPath={lastPickup ?? shownFile}
      capturableTakes={capturable}
      isGenerating={isFilming}
      isStarting={isStarting}
      waitingFor={useWaitingWords()}
      progressPhase={run?.phase ?? ""}
      progressSegment={
        run?.segment && run.totalSegments ? { current: run.segment, total: run.totalSegments } : undefined
      }
      error={error}
      onClose={() => useDirectRoom.setState({ pickupOpenedFrom: undefined })}
      onPromptChange={(prompt) => {
        if (prompt.trim()) pickupDraft.write({ ...pickupDraft.read(), prompt });
      }}
      onShoot={(request) => void shootPickupFromPrompt(request, sceneNumber)}
      onShootFromScript={(request) => void shootPickupFromScriptSelection(request, sceneNumber)}
    />
  );
}

/** The take on the monitor first, then those of its scene, then all others. */
function capturableTakes(
  shown: TakeRecord | undefined,
  sceneNumber: number | null,
  takes: readonly TakeRecord[],
): TakeRecord[] {
  const ofScene = takes.filter((take) => take.sceneNumber === sceneNumber);
  return [...new Set([...(shown ? [shown] : []), ...ofScene, ...takes])].filter(playableFile);
}
