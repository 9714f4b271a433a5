import { describePlace } from "../../common/direct/prepare-scene.ts";
import { tellUser } from "../kit/ask.tsx";
import { useProjectStore } from "../stores/project.ts";
import { picturesAreThere } from "./awaited-pictures.ts";
import { sceneDirection } from "./direction/scene-direction.ts";
import { filmRecords } from "./film-records.ts";
import { endPipeline } from "./follow-run.ts";
import { useDirectRoom } from "./room-state.ts";
import { packScenes } from "./scene-request.ts";
import { startRun } from "./start-run.ts";

/** For the assistant, which names scenes as people do and has agreed on the price by itself. How it ended is told to
 *  `onPipelineComplete`. */
export async function runDirectorPipelineForScene(shownNumber: number): Promise<void> {
  const scene = filmRecords().scenes[shownNumber - 1];
  if (!scene) return;
  useProjectStore.getState().setSelectedScene(scene.number);
  const isReady = await picturesAreThere({ sceneNumber: scene.number }, [scene.number]);
  const pack = () => ({
    ...packScenes([scene.number]),
    directorNotes: sceneDirection(scene.number),
    locationContext: describePlace(filmRecords(), scene, "mood"),
    shotDescriptions: undefined,
  });
  if (isReady && (await startRun(pack))) return;
  const instead = isReady
    ? "Another scene is being started."
    : "It was given up while its pictures were painted.";
  const error = useDirectRoom.getState().localError ?? instead;
  endPipeline({ success: false, error });
  void tellUser(error);
}
