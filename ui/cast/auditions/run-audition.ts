import type { AuditionRequest } from "../../../bridge/contracts/cast.ts";
import { sceneKey } from "../../../common/continuity.ts";
import { sceneTitle } from "../../../common/screenplay/scene-numbers.ts";
import { bridge } from "../../bridge.ts";
import { takeInLastWords } from "../../film/film-record.ts";
import type { TakeIn } from "../../film/follow-orders.ts";
import { placeOrder } from "../../film/place-order.ts";
import { type Audition, useCastStore } from "../../stores/cast.ts";
import { projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { rememberAudition } from "../board/cast-mode-memory.ts";
import { auditionRequest } from "./audition-request.ts";

/** Has the cast of a scene play it on tape. Whatever is opened meanwhile, the tape goes to this scene of this film. */
export async function runAudition(sceneNumber: number): Promise<void> {
  takeInLastWords();
  const scene = useProductionStore.getState().scenes.find(({ number }) => number === sceneNumber);
  if (!scene) return;
  const request = auditionRequest(scene);
  logRequest(request);
  const { actors } = request;
  const about = {
    sceneNumber,
    roleAssignments: actors.map(({ characterName, actorId }) => ({
      roleName: characterName,
      actorId: actorId!,
    })),
    prompt: `Kling O3 — ${actors
      .map(({ actorName, characterName }) => `${actorName} as ${characterName}`)
      .join(", ")}`,
  };
  await placeOrder({ kind: "audition", place: sceneKey(sceneNumber), about }, (address) =>
    bridge()!.videoRunAuditionPipeline(request, address),
  );
}

export const takeInAudition: TakeIn<"audition"> = ({ about, orderedAt, answer }, wasAway) => {
  if (answer?.success) {
    const { addActorAuditionRecord } = useCastStore.getState();
    for (const { actorId, record } of answer.actorUpdates) addActorAuditionRecord(actorId, record);
    const { videoPath, durationSeconds } = answer;
    const id = recordTape({ ...about, videoPath, duration: durationSeconds, createdAt: new Date(orderedAt) });
    if (!wasAway) rememberAudition(projectToken(), about.sceneNumber, id);
  }
  return { text: sceneTitle(useProductionStore.getState().scenes, about.sceneNumber), room: "cast" };
};

function recordTape(tape: Omit<Audition, "id">): string {
  const { auditions, addAudition, removeAudition } = useCastStore.getState();
  const known = auditions.find(({ videoPath }) => videoPath === tape.videoPath);
  if (known && (known.roleAssignments.length > 0 || tape.roleAssignments.length === 0)) return known.id;
  // Whoever opened the film in the meantime found the tape on the disk, and nothing about it.
  if (known) removeAudition(known.id);
  return addAudition(tape);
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
