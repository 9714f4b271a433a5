import type { GoogleGenAI } from "@google/genai";
import { keepAsking, untilOnline } from "../../media/keep-asking.ts";
import type { Studio } from "../../studio.ts";
import { googleErrorText, withoutFence } from "../gemini/client.ts";

export interface PlannerQuestion {
  model: string;
  /** The standing instruction. */
  system: string;
  message: string;
  /** Whether the model is held to JSON. Without it, it may still answer with some. */
  json?: boolean;
  /** How much it may think and write, where the usual room is too small. */
  maxOutputTokens?: number;
}

/** Asks a language model for a plan. The answer is meant to be JSON, without the fence that models like to put
 *  around it; it is empty when the model refused to say anything. */
export async function askPlanner(
  { clock }: Studio,
  google: GoogleGenAI,
  { model, system, message, json = false, maxOutputTokens = plannerMaxOutputTokens }: PlannerQuestion,
): Promise<string> {
  const ask = () =>
    google.models.generateContent({
      model,
      contents: message,
      config: {
        systemInstruction: system,
        temperature: 0.4,
        maxOutputTokens,
        thinkingConfig: { thinkingBudget: plannerThinkingBudget },
        ...(json && { responseMimeType: "application/json" }),
      },
    });
  try {
    return withoutFence((await keepAsking(clock, ask, { tag: "[scene-planner]", ...untilOnline })).text);
  } catch (error) {
    const { status } = error as { status?: number };
    // Whoever decides whether to plan again looks for the number.
    throw new Error(`${googleErrorText(error)}${status ? ` (${status})` : ""}`, { cause: error });
  }
}

/** Thinking counts as output: without a limit of its own it could leave no room for the plan. */
export const plannerThinkingBudget = 2048;
const plannerMaxOutputTokens = 8192;

/** A field of the answer that ought to be a list of records. */
export function listIn(answer: unknown, field: string): Record<string, unknown>[] {
  const list: unknown = Object(answer)[field];
  return Array.isArray(list) ? list.map(Object) : [];
}

/** A field of the answer that ought to be text. */
export function textIn(answer: unknown, field: string): string {
  const text: unknown = Object(answer)[field];
  return typeof text === "string" ? text.trim() : "";
}
