import type { GenerateContentConfig, Part } from "@google/genai";
import type { Studio } from "../../studio.ts";
import { createGenAiClient, geminiTextModel, googleErrorText, withoutFence } from "./client.ts";

export interface GeminiQuestion {
  /** The text model for small tasks unless another one is named. */
  model?: string;
  /** Text, and pictures where the model is to look at some. */
  prompt: string | Part[];
  /** The standing instruction. */
  system?: string;
  config?: Omit<GenerateContentConfig, "systemInstruction">;
}

/** Asks Gemini once. Empty when it refused to say anything; what goes wrong is told in Google's own words. */
export async function askText(
  studio: Studio,
  { model = geminiTextModel, prompt, system, config }: GeminiQuestion,
): Promise<string> {
  const google = await createGenAiClient(studio);
  try {
    const { text = "" } = await google.models.generateContent({
      model,
      contents: prompt,
      config: { ...config, ...(system && { systemInstruction: system }) },
    });
    return text.trim();
  } catch (error) {
    throw new Error(googleErrorText(error), { cause: error });
  }
}

/** The same for an answer that is to be JSON. Nothing in it is checked; text that is no JSON is an error. */
export async function askJson(studio: Studio, question: GeminiQuestion): Promise<unknown> {
  return JSON.parse(withoutFence(await askText(studio, question)));
}
