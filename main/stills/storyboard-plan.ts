import type { StoryboardRequest } from "../../bridge/contracts/stills.ts";
import { framesOfScript } from "../../common/direct/painted-storyboard.ts";
import type { LongFormPlan, PlannedChunk } from "../../common/plans.ts";
import { planLongFormChunks } from "../services/planning/long-form-planner.ts";
import type { Studio } from "../studio.ts";
import { readProductionLook } from "./style-bible.ts";

/** Plans a scene for a storyboard, with one chunk for each frame. None when no frame is wanted. */
export async function planStoryboard(
  studio: Studio,
  film: string,
  request: StoryboardRequest,
): Promise<LongFormPlan> {
  const { styleDescription, frameCountOverride = 0 } = request;
  const look = readProductionLook(studio, film);
  const actors = (request.actors ?? []).map((actor, i) => {
    const name = actor.actorName || `Character ${i + 1}`;
    return {
      characterName: name,
      actorName: name,
      physicalDescription: actor.physicalDescription ?? "",
      wardrobeDescription: actor.wardrobeDescription ?? "",
    };
  });
  const plan = await planLongFormChunks(
    studio,
    {
      sceneHeading: request.sceneHeading,
      sceneText: request.scriptContent ?? "",
      actors,
      directorNotes: request.notes ?? "",
      styleContext: {
        directingStyle: styleDescription || look?.styleDescription || "Cinematic film",
        expandedDescription: styleDescription || look?.expandedDescription,
        aspectRatio: request.targetAspectRatio || "16:9",
        contentMode: request.contentMode === "animation" ? "animation" : "live-action",
      },
      locationContext: request.locationDescription ?? "",
    },
    { maxChunks: frameCountOverride > 0 ? frameCountOverride : undefined },
  );
  return { ...plan, chunks: fittedTo(wantedCount(plan, request), plan.chunks) };
}

/** Each part of the plan gets a frame. A long script gets more. */
function wantedCount(
  { chunks }: LongFormPlan,
  { frameCountOverride, scriptContent }: StoryboardRequest,
): number {
  if (typeof frameCountOverride === "number") return Math.max(0, Math.round(frameCountOverride));
  return Math.max(chunks.length, framesOfScript(scriptContent));
}

/** Cuts the plan, or lets its last part go on for as long as it takes. */
function fittedTo(count: number, planned: PlannedChunk[]): PlannedChunk[] {
  const chunks = planned.slice(0, count);
  while (chunks.length < count) {
    const last = chunks.at(-1);
    const { totalDuration = 10, startsAt = 0 } = last ?? {};
    chunks.push({
      chunkIndex: chunks.length,
      shots: last?.shots.slice(0, 1) ?? [],
      totalDuration,
      startsAt: startsAt + totalDuration,
      styleReminder: last?.styleReminder ?? "",
    });
  }
  return chunks;
}
