import type { GoogleGenAI } from "@google/genai";
import { messageOf } from "../../../common/result.ts";
import { isOffline } from "../../media/keep-asking.ts";
import type { Studio } from "../../studio.ts";

/** For small language tasks. The planners name their own models. */
export const geminiTextModel = "gemini-2.5-flash";
export const geminiImageModel = "gemini-3.1-flash-image-preview";

/** Google's client for one operation. Fails when no key is set: without one the client would go looking for the
 *  machine's cloud credentials. */
export async function createGenAiClient({ env }: Studio): Promise<GoogleGenAI> {
  const apiKey = googleAiKey(env);
  if (!apiKey)
    throw new Error("No Google AI key is set. Add GEMINI_API_KEY to the .env file and start again.");
  // A third of a second of the studio's start would go into loading it.
  const { GoogleGenAI } = await import("@google/genai");
  return new GoogleGenAI({
    apiKey,
    vertexai: false,
    httpOptions: { baseUrl: env.GOOGLE_GEMINI_BASE_URL },
  });
}

export function googleAiKey(env: Studio["env"]): string | undefined {
  return env.GEMINI_API_KEY || env.GOOGLE_AI_KEY || env.GOOGLE_API_KEY;
}

/** What went wrong, in Google's words. Its client gives the whole answer as the message. */
export function googleErrorText(error: unknown): string {
  const message = messageOf(error);
  if (isOffline(error) || message === "fetch failed") {
    return "Google's AI could not be reached. Check your internet connection.";
  }
  try {
    return JSON.parse(message).error.message || message;
  } catch {
    return message;
  }
}

/** An answer that is meant to be JSON, without the fence that models like to put around it. */
export function withoutFence(answer = ""): string {
  return answer
    .trim()
    .replace(/^```(?:json)?\s*/i, "")
    .replace(/\s*```$/, "");
}
