import { googleModels } from "../../../common/google-models.ts";
import type { Studio } from "../../studio.ts";
import { askInTurn } from "../gemini/ask-in-turn.ts";
import { jsonIn } from "../gemini/json-answer.ts";
import { askPlanner, type PlannerQuestion } from "./planner-call.ts";

/** Asks one planner after the other until an answer is JSON: first all that answer in JSON mode, then without it. */
export async function askUntilJson(
  studio: Studio,
  question: Omit<PlannerQuestion, "json">,
): Promise<unknown> {
  let lastError = "";
  for (const json of [true, false]) {
    const plan = await askInTurn(studio, googleModels.planners, async (google, model): Promise<unknown> => {
      const label = `${model.name} (${json ? "json" : "text"} mode)`;
      console.log(`${tag} Trying ${label}…`);
      const { text, refusal } = await askPlanner(studio, google, model, { ...question, json });
      const plan = jsonIn(text);
      if (plan !== undefined) {
        console.log(`${tag} Got valid JSON from ${label}`);
        return plan;
      }
      lastError = refusal?.message ?? "The answers were no plan. Try again, or with a shorter scene.";
      const what = text ? `unparseable/truncated JSON (${text.length} chars)` : "empty";
      console.warn(`${tag} ${label} returned ${what} — trying next`);
    });
    if (plan !== undefined) return plan;
  }
  throw new Error(
    `${tag} All Gemini planning attempts failed (empty or unparseable JSON). Last error: ${lastError}`,
  );
}

const tag = "[scene-planner/long-form]";
