/*
 * Decides from what a drop carries which scene and take the monitor turns to. A bin selects its
 * own view, a video is entered as a take and selected, and a scene is simply selected. An import
 * is recognised by its file path, so dropping it twice leaves one take, whereas a video dropped in
 * another view becomes a new take each time.
 */
import type { TakeMetadata } from "../../../common/takes.ts";
import { bridge } from "../../bridge.ts";
import type { Drop } from "../../kit/drop-zone.tsx";
import { measureTake } from "../../media/measure-take.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { selectTake } from "../takes/change-takes.ts";
import { importsView, pickupsView } from "../takes/scene-takes.ts";

/** The monitor shows what is dropped on it. A video from elsewhere becomes a take where it lies. */
export async function dropOnMonitor({ bin, video, scene }: Drop): Promise<void> {
  const { setSelectedScene } = useProjectStore.getState();
  // The order of the tests is the precedence: a bin goes before a video, and a video before a
  // scene.
  if (bin === "pickups") setSelectedScene(pickupsView);
  else if (bin === "imports") await showImports();
  else if (video) showVideo(video);
  else if (Number.isInteger(scene)) {
    // The integer test does not narrow the type, hence the assertion. Unlike a test for truth, it
    // also lets scene 0 through.
    setSelectedScene(scene!);
    fireWindowEvent("scene_dragged_to_monitor");
  }
}

async function showImports(): Promise<void> {
  // The token is taken before the wait, so that a list that arrives late can be held against the
  // film that is open by then.
  const film = projectToken();
  const answer = await bridge()
    ?.listImportedTakes()
    .catch(() => null);
  ifSameProject(film, () => {
    // A failed listing counts as no files, and the view opens all the same with the imports that
    // are already known.
    for (const { filePath } of answer?.files ?? []) enterImport(filePath);
    useProjectStore.getState().setSelectedScene(importsView);
  });
}

/** Answers the id of the take that an imported video has, or now gets. */
function enterImport(filePath: string): string {
  const { getTakesForScene, getNextTakeNumber } = useTakesStore.getState();
  const known = getTakesForScene(importsView).find(({ metadata }) => metadata.filePath === filePath);
  return known?.id ?? addVideo(importsView, getNextTakeNumber(importsView), "📥 Imported Takes", filePath);
}

function showVideo(filePath: string): void {
  const { selectedSceneNumber, setSelectedScene } = useProjectStore.getState();
  if (selectedSceneNumber === importsView) {
    selectTake(enterImport(filePath));
    return;
  }
  const { scenes } = useProductionStore.getState();
  // With no scene selected the video goes to the first scene, and in a film without scenes to
  // number 1, under the heading "Scene 1".
  const sceneNumber = selectedSceneNumber ?? scenes[0]?.number ?? 1;
  const heading = scenes.find(({ number }) => number === sceneNumber)?.heading ?? `Scene ${sceneNumber}`;
  const takeNumber = useTakesStore.getState().getNextTakeNumber(sceneNumber);
  const isPickupShot = sceneNumber === pickupsView;
  const id = addVideo(sceneNumber, takeNumber, isPickupShot ? "PICKUP SHOT" : heading, filePath, {
    ...(isPickupShot && { isPickupShot }),
  });
  // The number may have come from the fallback above, so the scene is selected along with the
  // take.
  setSelectedScene(sceneNumber);
  selectTake(id);
}

function addVideo(
  sceneNumber: number,
  takeNumber: number,
  sceneHeading: string,
  filePath: string,
  more: Partial<TakeMetadata> = {},
): string {
  const about = { sceneNumber, segmentNumber: 1, takeNumber };
  const takeId = useTakesStore.getState().addTake({
    ...about,
    metadata: {
      ...{ ...about, sceneHeading, filePath, duration: 0, rating: "unrated" },
      createdAt: new Date().toISOString(),
      ...more,
    },
  });
  // Measuring is not awaited: the id is answered at once, while the duration still stands at 0.
  void measureTake(takeId);
  return takeId;
}
