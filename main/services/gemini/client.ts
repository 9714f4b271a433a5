import type { GoogleGenAI } from "@google/genai";
import { googleModels } from "../../../common/google-models.ts";
import type { Studio } from "../../studio.ts";
import { asGoogleError, GoogleError, isOfKey } from "./google-error.ts";

/** Google's client for one operation. Fails when no key is set: without one the client would go looking for the
 *  machine's cloud credentials. */
export async function createGenAiClient({ env }: Studio): Promise<GoogleGenAI> {
  const apiKey = googleAiKey(env);
  if (!apiKey)
    throw new GoogleError("No Google AI key is set. Add GEMINI_API_KEY to the .env file and start again.");
  // A third of a second of the studio's start would go into loading it.
  const { GoogleGenAI } = await import("@google/genai");
  return new GoogleGenAI({
    apiKey,
    vertexai: false,
    httpOptions: { baseUrl: env.GOOGLE_GEMINI_BASE_URL },
  });
}

/** Asked before anything is painted for a scene: where Google doesn't accept the key, nobody could plan it. Costs nothing. */
export async function assertKeyServes(studio: Studio): Promise<void> {
  const google = await createGenAiClient(studio);
  const config = { abortSignal: AbortSignal.timeout(10_000) };
  await google.models.get({ model: googleModels.texts[0].name, config }).catch((error) => {
    if (isOfKey(error)) throw asGoogleError(error);
  });
}

export function googleAiKey(env: Studio["env"]): string | undefined {
  return env.GEMINI_API_KEY || env.GOOGLE_AI_KEY || env.GOOGLE_API_KEY;
}
