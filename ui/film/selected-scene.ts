import { remembered } from "../kit/remembered.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useFilmStatus } from "./film-status.ts";

interface Selection {
  /** Where the film lies. */
  film?: string;
  sceneNumber: number | null;
}

const kept = remembered<Selection>("qvtr_selected_scene", { sceneNumber: null });

/** The scene that was selected is so again when the window is reloaded: else ACTION would film the first one. */
export function keepSelectedScene(): () => void {
  const stops = [
    useProjectStore.subscribe(({ selectedSceneNumber: sceneNumber, currentProject }, before) => {
      const film = currentProject?.path ?? undefined;
      const isSame = sceneNumber === before.selectedSceneNumber && film === before.currentProject?.path;
      if (!isSame && !useFilmStatus.getState().isLoading) kept.write({ film, sceneNumber });
    }),
    useFilmStatus.subscribe(({ isLoading }, before) => {
      if (before.isLoading && !isLoading) selectAgain();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function selectAgain(): void {
  const { film, sceneNumber } = kept.read();
  const { currentProject, setSelectedScene } = useProjectStore.getState();
  if (sceneNumber === null || !film || film !== currentProject?.path) return;
  const isThere = useProductionStore.getState().scenes.some(({ number }) => number === sceneNumber);
  // The bins of imported takes and pickup shots are always there.
  if (isThere || sceneNumber < 0) setSelectedScene(sceneNumber);
}
