import { wholeWordsOf } from "../../../common/cut-text.ts";
import type { CoverageActors, CoverageTake } from "../../../common/direct/request.ts";
import {
  type LongFormPlan,
  type PlannedChunk,
  type PlannedShot,
  usualMaxChunks,
} from "../../../common/plans.ts";
import { messageOf } from "../../../common/result.ts";
import { oneLine } from "../../../common/words.ts";
import type { Studio } from "../../studio.ts";
import { textIn } from "../gemini/json-answer.ts";
import { maxSeconds } from "../kling/limits.ts";
import { divideChunks, fitChunks, normalizeChunkDurations, readChunks, setTimes } from "./chunks.ts";
import { coveragePreface } from "./coverage.ts";
import { longFormDirectorPrompt } from "./long-form-director.ts";
import { longFormMessage, masterPromptFor } from "./long-form-message.ts";
import { shotSection } from "./long-form-shots.ts";
import { askUntilJson } from "./model-ladder.ts";
import { appendAntiSheenTerms, negativeBase } from "./negative-prompt.ts";
import type { ScenePlanningInput } from "./planning-input.ts";
import { buildStyleAnchor, isAnimated } from "./style.ts";

export interface LongFormOptions {
  coverageTake?: CoverageTake;
  coverageActors?: CoverageActors;
  /** How many chunks the user wants. */
  maxChunks?: number;
  /** How long the whole scene may last. */
  targetSeconds?: number;
}

/** Plans a scene for an engine that films it in chunks of several shots. What has to be left out of the plan is told
 *  in its warnings. */
export async function planLongFormChunks(
  studio: Studio,
  input: ScenePlanningInput,
  options: LongFormOptions = {},
): Promise<LongFormPlan> {
  try {
    return await plan(studio, input, options);
  } catch (error) {
    console.error(`${tag} Gemini planning failed: ${messageOf(error)}`);
    throw error;
  }
}

const tag = "[scene-planner/long-form]";

async function plan(
  studio: Studio,
  input: ScenePlanningInput,
  { coverageTake = "master", coverageActors, maxChunks, targetSeconds }: LongFormOptions,
): Promise<LongFormPlan> {
  const style = input.styleContext ?? {};
  if (coverageTake !== "master") console.log(`${tag} Coverage take: ${coverageTake}`);
  const length = { maxChunks, target: targetSeconds || (maxChunks && maxChunks * maxSeconds) };
  const wantedShots = shotSection(input, length);
  const answer = await askUntilJson(studio, {
    system: coveragePreface(coverageTake, coverageActors) + longFormDirectorPrompt,
    message: longFormMessage(input, length, wantedShots.text),
  });

  const masterPrompt = textIn(answer, "masterPrompt") || masterPromptFor(style);
  const planned = readChunks(answer);
  if (planned.length === 0) throw new Error("No chunks returned from Gemini");
  // The planner is told that its lengths are only a proposal then.
  const mostSeconds = targetSeconds ? Number.POSITIVE_INFINITY : undefined;
  const most = maxChunks || usualMaxChunks;
  const least = Math.min(most, Math.ceil((targetSeconds ?? 0) / maxSeconds));
  const fitted = divideChunks(fitChunks(planned, most, mostSeconds), least);
  const chunks = fitted.map((shots, chunkIndex): PlannedChunk => {
    const styleReminder = chunkIndex === 0 ? masterPrompt : reminderOf(masterPrompt, input);
    return { chunkIndex, shots, totalDuration: 0, startsAt: 0, styleReminder };
  });
  if (chunks.length === 0) throw new Error("All chunks were empty after filtering");
  setTimes(chunks);
  if (targetSeconds) cutToTarget(chunks, targetSeconds);
  logPlan(chunks);

  const warnings = [...wantedShots.warnings, ...leftOut(planned, chunks)];
  return {
    chunks,
    totalDuration: lengthOf(chunks),
    masterPrompt,
    negativePrompt: appendAntiSheenTerms(
      textIn(answer, "negativePrompt") || negativeBase(isAnimated(style)),
      isAnimated(style),
    ),
    sceneHeading: input.sceneHeading,
    ...(warnings.length > 0 && { warnings }),
    styleAnchor: buildStyleAnchor(style),
  };
}

/** The look as the later chunks are told it. */
function reminderOf(masterPrompt: string, { actors = [] }: ScenePlanningInput): string {
  const wardrobe = actors
    .filter(({ wardrobeDescription }) => wardrobeDescription)
    .map(({ characterName, wardrobeDescription }) => `${characterName}: ${wardrobeDescription}`)
    .join(", ");
  const look = wholeWordsOf(oneLine(masterPrompt), 150);
  return `${look}${wardrobe && ` Wardrobe: ${wardrobe}.`} Continuing same scene.`;
}

function cutToTarget(chunks: PlannedChunk[], targetSeconds: number): void {
  const before = lengthOf(chunks);
  normalizeChunkDurations(chunks, targetSeconds);
  const totals = chunks.map(({ totalDuration }) => totalDuration).join("+");
  console.log(
    `${tag} Duration cap: requested ${targetSeconds}s — Gemini planned ${before}s across ${chunks.length} chunk(s) → normalized to ${lengthOf(chunks)}s (${totals})`,
  );
}

function lengthOf(chunks: PlannedChunk[]): number {
  return chunks.reduce((sum, { totalDuration }) => sum + totalDuration, 0);
}

/** A plan that had to be cut is still filmed, but not in silence. */
function leftOut(planned: PlannedShot[][], chunks: PlannedChunk[]): string[] {
  const all = planned.flat().filter(({ prompt }) => prompt).length;
  const missing = all - chunks.flatMap(({ shots }) => shots).length;
  if (missing === 0) return [];
  return [
    `The shot plan was longer than the scene may last: ${missing} of its ${all} shots were left out — increase the scene duration to film them.`,
  ];
}

function logPlan(chunks: PlannedChunk[]): void {
  for (const { chunkIndex, shots, totalDuration, startsAt } of chunks) {
    const lengths = shots.map(({ description, duration }) => `${description} (${duration}s)`).join(" | ");
    console.log(`${tag} Chunk ${chunkIndex + 1}: ${totalDuration}s from ${startsAt}s: ${lengths}`);
  }
}
