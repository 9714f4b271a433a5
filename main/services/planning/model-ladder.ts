import { messageOf } from "../../../common/result.ts";
import type { Studio } from "../../studio.ts";
import { createGenAiClient } from "../gemini/client.ts";
import { askPlanner, type PlannerQuestion } from "./planner-call.ts";

/** Asks one model after the other until an answer is JSON. Only a busy model or a useless answer leads to the next
 *  one: any other error would meet them all. */
export async function askUntilJson(
  studio: Studio,
  question: Omit<PlannerQuestion, "model" | "json">,
): Promise<unknown> {
  const google = await createGenAiClient(studio);
  let lastError: unknown;
  for (const step of steps) {
    const label = `${step.model} (${step.json ? "json" : "text"} mode)`;
    console.log(`${tag} Trying ${label}…`);
    let answer: string;
    try {
      answer = await askPlanner(studio, google, { ...question, ...step });
    } catch (error) {
      if (!/503|UNAVAILABLE/.test(messageOf(error))) throw error;
      lastError = error;
      console.warn(`${tag} ${label} unavailable (503) — trying next`);
      continue;
    }
    if (!answer) {
      console.warn(`${tag} ${label} returned empty — trying next`);
      continue;
    }
    try {
      const json: unknown = JSON.parse(answer);
      console.log(`${tag} Got valid JSON from ${label}`);
      return json;
    } catch (error) {
      lastError = error;
      console.warn(
        `${tag} ${label} returned unparseable/truncated JSON (${answer.length} chars) — trying next`,
      );
    }
  }
  throw new Error(
    `${tag} All Gemini planning attempts failed (empty or unparseable JSON). Last error: ${lastError ? messageOf(lastError) : "unknown"}`,
  );
}

const tag = "[scene-planner/long-form]";

const steps = [
  { model: "gemini-2.5-pro", json: true },
  { model: "gemini-2.5-flash", json: true },
  { model: "gemini-2.5-flash", json: false },
  { model: "gemini-2.5-pro", json: false },
];
