import path from "node:path";
import { sceneKey } from "../../common/continuity.ts";
import type { DirectorRequest } from "../../common/direct/request.ts";
import type { CoverageProgressEvent, DirectorResult } from "../../common/direct/run.ts";
import { newId } from "../../common/identifiers.ts";
import type { OrderKinds } from "../../common/orders.ts";
import { messageOf, type Result } from "../../common/result.ts";
import { broadcastToWindows } from "../handlers.ts";
import { getVideoDuration } from "../media/measure.ts";
import { deleteTempFiles } from "../media/media-files.ts";
import { noteInOrder } from "../order-in-work.ts";
import { keepOrder } from "../orders/keep-order.ts";
import { currentFilm } from "../renamed-film.ts";
import { makeRoom } from "../services/claim-job.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { assertModelIsThere } from "../services/model-host/ended-models.ts";
import { BrokenOffError } from "../services/video-render.ts";
import { deleteVoice } from "../services/voice/voices.ts";
import { openMediaRoot, projectMediaRoot } from "../storage/media-folder.ts";
import { type Studio, whileAwake } from "../studio.ts";
import { type FilmedTake, RefusedError, type Run } from "./engine.ts";
import { engineFor, modelFor } from "./engines/engine-for.ts";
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

type TakeAnswer = Result<OrderKinds["take"]["answer"]>;

/** The order holds all that the take's record needs, whoever comes to write that. */
export async function orderTake(
  studio: Studio,
  request: DirectorRequest,
  film: () => Promise<TakeAnswer>,
  coverage?: CoverageProgressEvent,
): Promise<void> {
  const { sceneNumber, sceneHeading, sceneText, directorNotes, takeLabel, isPickupShot } = request;
  const pickupPrompt = isPickupShot ? sceneText : undefined;
  const place = [sceneKey(sceneNumber ?? 0), takeLabel ?? pickupPrompt].filter(Boolean).join(" ");
  const ordered = {
    ...{ sceneNumber, sceneHeading, notesBeforeTake: directorNotes, ...request.ordered },
    ...{ coverageLabel: takeLabel, isPickupShot, pickupPrompt },
  };
  const filmedOn = modelFor(request);
  const referenceSetAt = request.sceneContinuityPacket?.referenceTake?.setAt;
  const about = { ordered, isChain: request.isChain, referenceSetAt, coverage, filmedOn };
  const { path } = studio.project;
  await keepOrder(studio, { id: newId("take"), kind: "take", place, about }, path, film);
}

/** Makes one take. The window hears of it by events, last of how it ended. */
export async function filmTake(
  studio: Studio,
  request: DirectorRequest,
  { film, takeFolder }: TakePlace,
): Promise<TakeAnswer> {
  const { sceneNumber, sceneHeading, isCoverageRun = false, isLastCoverageTake = false } = request;
  const currentPath = () => film && currentFilm(studio, film);
  const about = {
    sceneNumber,
    get projectPath() {
      return currentPath();
    },
  };
  const state: Studio["pipeline"] = { phase: "planning", ...about, sceneHeading };
  studio.pipeline = state;

  const warnings: string[] = [];
  const run: Run = {
    ...{ studio, request, takeFolder },
    get film() {
      return currentPath();
    },
    temporaryFiles: [],
    temporaryVoices: [],
    ordersLastClip: () => noteInOrder({ isAllOrdered: true }),
    report(phase, segment, totalSegments) {
      const step = { phase, ...(segment !== undefined && { segment, totalSegments }) };
      // Where a coverage has joined another run, the one that was heard of last is told.
      studio.pipeline = Object.assign(state, step, about);
      broadcastToWindows(studio, "director:progress", { ...step, ...about });
    },
    warn(message, when) {
      console.warn(`[director] ${message}`);
      warnings.push(message);
      if (when) broadcastToWindows(studio, "director:progress", { phase: "warning", message, ...about });
    },
  };

  return whileAwake(studio, "display", async () => {
    const { result, notice } = await filmed(run, warnings);
    const { success } = result;
    const answer: TakeAnswer = success ? { success, takes: [result] } : { success, error: result.error };
    // Before the clips are gone of which it was made.
    if (success) noteInOrder({ answer });
    deleteTempFiles(run.temporaryFiles.filter((file) => file !== result.videoPath));
    await Promise.all(run.temporaryVoices.map((voice) => deleteVoice(studio, voice)));
    run.report(result.success ? "done" : "error");

    state.pendingResult = result;
    broadcastToWindows(studio, "director:pipeline-complete", result);
    if (success && isCoverageRun && !isLastCoverageTake) return answer;
    if (notice) studio.desktop.notify(notice);
    if (success && sceneNumber !== undefined) {
      broadcastToWindows(studio, "render:take-ready", { ...about, sceneNumber, sceneHeading });
    }
    return answer;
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
    ...(takeLabel && { takeLabel }),
    ...(isPickupShot && { isPickupShot, pickupPrompt: sceneText }),
  });
  try {
    console.log(`[director] ═══ Starting director pipeline ═══ ${sceneHeading ?? ""}`);
    const cast = actors.map(({ actorName, characterName }) => `${actorName} as ${characterName}`);
    console.log(`[director] Cast: ${cast.join(", ") || "nobody"}`);
    assertModelIsThere(run.studio, modelFor(request));
    // Who isn't signed in would hear it only after voices were paid for.
    connectModelHost(run.studio);
    makeRoom(takeFolder);
    run.report("planning");
    const { take, notice } = await engineFor(request)(run);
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
