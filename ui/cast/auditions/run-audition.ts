import type { AuditionRequest } from "../../../bridge/contracts/cast.ts";
import { failure } from "../../../common/result.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { takeInLastWords } from "../../film/film-record.ts";
import { inItsFilm } from "../../film/in-its-film.ts";
import { type Audition, saveCastNow, useCastStore } from "../../stores/cast.ts";
import { idOfFilmAt, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { rememberAudition, useCastModeMemory } from "../board/cast-mode-memory.ts";
import { auditionRequest } from "./audition-request.ts";
import { beginRun, endRun, runIn, showProgress } from "./runs.ts";

/** Has the cast of a scene play it on tape. Whatever is opened meanwhile, the tape goes to this scene of this film. */
export async function runAudition(sceneNumber: number): Promise<void> {
  takeInLastWords();
  const scene = useProductionStore.getState().scenes.find(({ number }) => number === sceneNumber);
  const film = projectToken();
  const place = { film, sceneNumber };
  const present = runIn(useCastModeMemory.getState().runs, film, sceneNumber);
  if (!scene || (present && !present.error)) return;

  const request = auditionRequest(scene);
  const projectPath = useProjectStore.getState().currentProject?.path ?? null;
  beginRun({ ...place, projectPath });
  logRequest(request);
  const result = await bridge()!.videoRunAuditionPipeline(request, { projectPath }).catch(failure);
  if (!result.success || !result.videoPath) {
    const error = result.success ? undefined : result.error;
    return endRun(place, error || "Generation failed — check console for details");
  }
  endRun(place);
  const { addActorAuditionRecord } = useCastStore.getState();
  for (const { actorId, record } of result.actorUpdates) addActorAuditionRecord(actorId, record);
  await recordTape(film, {
    sceneNumber,
    roleAssignments: request.actors.map(({ characterName, actorId }) => ({
      roleName: characterName,
      actorId: actorId!,
    })),
    videoPath: result.videoPath,
    duration: result.durationSeconds ?? 8,
    prompt: `Kling O3 — ${request.actors
      .map(({ actorName, characterName }) => `${actorName} as ${characterName}`)
      .join(", ")}`,
    createdAt: new Date(),
  });
}

/** Shows how far auditions are, until the answer is called. A tape for which nobody waits any more, because the window
 *  was reloaded or it comes late, is recorded all the same. */
export function followAuditions(): () => void {
  return onStudioEvent("audition:progress", (progress) => {
    const { projectPath, sceneNumber, tape } = progress;
    if (showProgress(progress) || !tape || sceneNumber === undefined) return;
    const film = projectPath ? idOfFilmAt(projectPath) : projectToken();
    endRun({ film, sceneNumber });
    void recordTape(film, { prompt: "", ...tape, sceneNumber, createdAt: new Date() });
  });
}

async function recordTape(film: string | null, tape: Omit<Audition, "id">): Promise<void> {
  await inItsFilm(film, () => {
    const { auditions, addAudition, removeAudition } = useCastStore.getState();
    // Whoever opened the film in the meantime found the tape on the disk, and nothing about it.
    const found = auditions.find(({ videoPath }) => videoPath === tape.videoPath);
    if (found) removeAudition(found.id);
    rememberAudition(film, tape.sceneNumber, addAudition(tape));
    saveCastNow();
  });
}

function logRequest({ sceneSides, dialogueLines = [], actors, ...request }: AuditionRequest): void {
  const lines = dialogueLines.map(({ characterName, text }) => `${characterName}:"${text.slice(0, 30)}"`);
  const voices = actors.map(
    ({ characterName, voiceId, roleDescription }) =>
      `${characterName}→voiceId:${voiceId ?? "NO_VOICE"} roleDesc:${roleDescription.slice(0, 40) || "NONE"}`,
  );
  console.log("[cast] sidesText (first 400 chars):", sceneSides.slice(0, 400));
  console.log("[cast] dialogueLines:", lines.length, lines.join(" | "));
  console.log("[cast] actorParams with voiceIds:", voices.join(" | "));
  console.log("[cast] directorNotes:", request.directorNotes ?? "NONE");
  console.log("[cast] locationContext:", request.locationContext ?? "NONE");
}
