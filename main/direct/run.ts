import path from "node:path";
import { sceneKey } from "../../common/continuity.ts";
import type { DirectorRequest } from "../../common/direct/request.ts";
import type { DirectorResult } from "../../common/direct/run.ts";
import { messageOf } from "../../common/result.ts";
import { broadcastToWindows } from "../handlers.ts";
import { getVideoDuration } from "../media/measure.ts";
import { deleteTempFiles } from "../media/media-files.ts";
import { orderInWork } from "../order-in-work.ts";
import { keepTake } from "../orders/finished-takes.ts";
import { currentFilm } from "../renamed-film.ts";
import { makeRoom } from "../services/claim-job.ts";
import { BrokenOffError } from "../services/video-render.ts";
import { deleteVoice } from "../services/voice/voices.ts";
import { openMediaRoot, projectMediaRoot } from "../storage/media-folder.ts";
import { type SceneInWork, type Studio, whileAwake } from "../studio.ts";
import { type FilmedTake, RefusedError, type Run } from "./engine.ts";
import { engineFor } from "./engines/engine-for.ts";
import { filmOnKling } from "./engines/kling.ts";
import { textsOfFailure } from "./failure-texts.ts";

/** The film and the scene that a take is for. */
export type TakePlace = Pick<Run, "film" | "takeFolder">;

export function takePlace(studio: Studio, { sceneNumber }: DirectorRequest): TakePlace {
  const film = studio.project.path;
  const mediaRoot = film ? projectMediaRoot(studio.folders, film) : openMediaRoot(studio);
  const scene = Number.isSafeInteger(sceneNumber) ? sceneKey(sceneNumber!) : "scene-unknown";
  return { film, takeFolder: path.join(mediaRoot, "Takes", scene) };
}

/** Makes one take. The window hears of it by events, last of how it ended. */
export async function filmTake(
  studio: Studio,
  request: DirectorRequest,
  { film, takeFolder }: TakePlace,
): Promise<void> {
  const { sceneNumber, sceneHeading, isCoverageRun = false, isLastCoverageTake = false } = request;
  const currentPath = () => film && currentFilm(studio, film);
  const about = {
    sceneNumber,
    get projectPath() {
      return currentPath();
    },
  };
  const isMoreToCome = isCoverageRun && !isLastCoverageTake;
  const scene: SceneInWork = {
    takeFolder,
    isCoverage: isCoverageRun,
    state: { isRunning: true, phase: "planning", ...about, sceneHeading },
    isLastClip: false,
  };
  studio.filming.push(scene);
  studio.pipeline = scene.state;

  const warnings: string[] = [];
  const run: Run = {
    ...{ studio, request, takeFolder },
    get film() {
      return currentPath();
    },
    temporaryFiles: [],
    temporaryVoices: [],
    ordersLastClip() {
      scene.isLastClip = !isMoreToCome;
    },
    report(phase, segment, totalSegments) {
      const step = { phase, ...(segment !== undefined && { segment, totalSegments }) };
      Object.assign(scene.state, step, about);
      broadcastToWindows(studio, "director:progress", { ...step, ...about });
    },
    warn(message, when) {
      console.warn(`[director] ${message}`);
      warnings.push(message);
      if (when) broadcastToWindows(studio, "director:progress", { phase: "warning", message, ...about });
    },
  };

  await whileAwake(studio, "display", async () => {
    const { result, notice } = await filmed(run, warnings);
    deleteTempFiles(run.temporaryFiles.filter((file) => file !== result.videoPath));
    await Promise.all(run.temporaryVoices.map((voice) => deleteVoice(studio, voice)));
    run.report(result.success ? "done" : "error");

    studio.filming.splice(studio.filming.indexOf(scene), 1);
    Object.assign(scene.state, { isRunning: isMoreToCome, pendingResult: result });
    // A run that a coverage joined may still go on.
    studio.pipeline = studio.filming.at(-1)?.state ?? scene.state;
    broadcastToWindows(studio, "director:pipeline-complete", result);
    keepTake(studio, result);
    if (result.success && isMoreToCome) return;
    if (notice) studio.desktop.notify(notice);
    if (result.success && sceneNumber !== undefined) {
      broadcastToWindows(studio, "render:take-ready", { ...about, sceneNumber, sceneHeading });
    }
  });
}

/** Has the engine film, and says what came of it. */
async function filmed(
  run: Run,
  warnings: string[],
): Promise<{ result: DirectorResult; notice?: FilmedTake["notice"] }> {
  const { takeFolder, request } = run;
  const { sceneNumber, sceneHeading, sceneText, takeLabel, actors = [] } = request;
  const { isPickupShot = false, isCoverageRun = false, isLastCoverageTake = false } = request;
  const facts = () => ({
    ...{ projectPath: run.film, sceneNumber, isCoverageRun, isLastCoverageTake },
    ...(request.ordered && { ordered: request.ordered }),
    ...(takeLabel && { takeLabel }),
    // Without the mark, a take of scene 0 would be shown nowhere.
    ...(isPickupShot && { isPickupShot, pickupPrompt: sceneText }),
  });
  try {
    console.log(`[director] ═══ Starting director pipeline ═══ ${sceneHeading ?? ""}`);
    const cast = actors.map(({ actorName, characterName }) => `${actorName} as ${characterName}`);
    console.log(`[director] Cast: ${cast.join(", ") || "nobody"}`);
    makeRoom(takeFolder);
    run.report("planning");
    const ordered = { ...request.ordered, ...(takeLabel && { coverageLabel: takeLabel }) };
    const { take, notice } = await orderInWork.run({ ordered, note() {} }, () => engineFor(request)(run));
    console.log(`[director] ═══ Pipeline complete ═══ ${take.videoPath}, ${take.durationSeconds}s`);
    return {
      result: {
        ...{ success: true, ...facts(), ...take },
        // Most engines prepare nothing for a pickup shot that could be warned of.
        ...((!isPickupShot || warnings.length > 0) && { warnings }),
      },
      notice,
    };
  } catch (error) {
    console.error(`[director] FAILED: ${messageOf(error)}`);
    const { inApp, notification } = textsOfFailure(error, engineFor(request) === filmOnKling);
    const kept = error instanceof BrokenOffError && {
      videoPath: error.videoPath,
      durationSeconds: await getVideoDuration(error.videoPath),
      warnings,
    };
    return {
      result: { success: false, error: inApp, ...facts(), ...kept },
      notice: error instanceof RefusedError ? undefined : { title: "Generation Failed", body: notification },
    };
  }
}
