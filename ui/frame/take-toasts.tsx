import { useEffect, useState } from "react";
import type { TakeReadyEvent } from "../../common/direct/run.ts";
import { newCastId } from "../../common/identifiers.ts";
import { sceneTitle } from "../../common/screenplay/scene-numbers.ts";
import { onStudioEvent } from "../bridge.ts";
import { useDirectRoom } from "../direct/room-state.ts";
import { useScenesWithNewTakes } from "../direct/takes/new-takes.ts";
import { pickupsView } from "../direct/takes/scene-takes.ts";
import { dismissLateToast, titleOf, useLateToasts } from "../film/late-toasts.ts";
import { Toast, Toasts } from "../kit/toast.tsx";
import { useProductionStore } from "../stores/production.ts";
import { type ProjectStore, useProjectStore } from "../stores/project.ts";
import { useTakesStore } from "../stores/takes.ts";
import { goToTake, newestFirst } from "./go-to-take.ts";

/** Announces every finished take, and whatever else comes late, until the film-maker has seen it or waved it away. */
export function TakeToasts() {
  const [toasts, setToasts] = useState<(TakeReadyEvent & { id: string })[]>([]);
  const scenes = useProductionStore((state) => state.scenes);
  useEffect(
    () =>
      onStudioEvent("render:take-ready", (take) => {
        // One of a closed film comes late, when that is open again.
        if (take.projectPath !== openFilm(useProjectStore.getState())) return;
        setToasts((others) => [
          ...others.filter((other) => !isOfSameScene(other, take)),
          { ...take, id: newCastId("tb", 4) },
        ]);
      }),
    [],
  );
  // However the film-maker came to watch the take.
  const withNewTakes = useScenesWithNewTakes();
  // Those of another film wait until that is open again.
  const film = useProjectStore(openFilm);
  const shown = toasts.filter(
    ({ projectPath, sceneNumber }) => projectPath === film && withNewTakes.has(sceneNumber),
  );
  const filmId = useProjectStore((state) => state.currentProject?.id ?? null);
  const late = useLateToasts((state) => state.toasts).filter((toast) => toast.film === filmId);
  if (shown.length + late.length === 0) return null;

  const remove = (id: string) => setToasts((all) => all.filter((toast) => toast.id !== id));
  return (
    <Toasts>
      {shown.map(({ id, sceneNumber, sceneHeading }) => (
        <Toast
          key={id}
          icon="🎬"
          title="Take ready"
          text={sceneTitle(scenes, sceneNumber, sceneHeading)}
          action={{
            label: "Watch",
            onPress() {
              const takes = useTakesStore.getState().getTakesForScene(sceneNumber);
              goToTake(sceneNumber || pickupsView, newestFirst(takes)[0]?.id);
              useDirectRoom.setState({ isReviewOpen: true });
              remove(id);
            },
          }}
          onDismiss={() => remove(id)}
        />
      ))}
      {late.map((toast) => (
        <Toast
          key={`${titleOf(toast)} ${toast.text}`}
          icon={toast.noun === "picture" ? "🖼️" : "🎬"}
          title={titleOf(toast)}
          text={toast.text}
          action={{
            label: "Show",
            onPress() {
              const { setAppMode, setSelectedScene } = useProjectStore.getState();
              setAppMode(toast.room);
              if (toast.sceneNumber !== undefined) setSelectedScene(toast.sceneNumber);
              toast.open?.();
              dismissLateToast(toast);
            },
          }}
          onDismiss={() => dismissLateToast(toast)}
        />
      ))}
    </Toasts>
  );
}

function openFilm({ currentProject }: ProjectStore): string | null {
  return currentProject?.path ?? null;
}

function isOfSameScene(one: TakeReadyEvent, other: TakeReadyEvent): boolean {
  return one.projectPath === other.projectPath && one.sceneNumber === other.sceneNumber;
}
