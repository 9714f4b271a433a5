import type { Content, GenerateContentConfig, GenerateContentResponse, Part } from "@google/genai";
import { keepAsking } from "../../media/keep-asking.ts";
import { pictureType, readMedia } from "../../media/media-files.ts";
import type { Studio } from "../../studio.ts";
import {
  createGenAiClient,
  geminiImageModel,
  geminiTextModel,
  googleErrorText,
  withoutFence,
} from "./client.ts";

export interface GeminiQuestion {
  /** The text model for small tasks, or the picture model, unless another one is named. */
  model?: string;
  /** Text, and other things where the model is to look at some. */
  prompt: string | Part[];
  /** Files of pictures that it sees before it reads. */
  pictures?: string[];
  /** The standing instruction. */
  system?: string;
  config?: Omit<GenerateContentConfig, "systemInstruction">;
}

/** Asks Gemini. Empty when it refused to say anything; what goes wrong is told in Google's own words. */
export async function askText(studio: Studio, question: GeminiQuestion): Promise<string> {
  const { text = "" } = await ask(studio, question, geminiTextModel);
  return text.trim();
}

/** The same for an answer that is to be JSON. Nothing in it is checked; text that is no JSON is an error. */
export async function askJson(studio: Studio, question: GeminiQuestion): Promise<unknown> {
  return JSON.parse(withoutFence(await askText(studio, question)));
}

/** Asks for one picture. Nothing when the model answered in words alone, or refused. */
export async function askImage(studio: Studio, question: GeminiQuestion): Promise<Uint8Array | null> {
  const config = { responseModalities: ["TEXT", "IMAGE"], ...question.config };
  const { candidates } = await ask(studio, { ...question, config }, geminiImageModel);
  const parts = candidates?.[0]?.content?.parts ?? [];
  const picture = parts.find(({ inlineData }) => inlineData?.data)?.inlineData?.data;
  return picture ? Buffer.from(picture, "base64") : null;
}

/** A picture as a part of a question. */
export function inlinePicture(picture: Uint8Array, mimeType: string): Part {
  return { inlineData: { mimeType, data: Buffer.from(picture).toString("base64") } };
}

async function ask(
  studio: Studio,
  { model, prompt, pictures = [], system, config }: GeminiQuestion,
  usualModel: string,
): Promise<GenerateContentResponse> {
  const google = await createGenAiClient(studio);
  const seen = await Promise.all(
    pictures.map(async (file) => inlinePicture(await readMedia(file), pictureType(file))),
  );
  const said = typeof prompt === "string" ? [{ text: prompt }] : prompt;
  const question = () =>
    google.models.generateContent({
      model: model ?? usualModel,
      contents: [...seen, ...said],
      config: { ...config, ...(system && { systemInstruction: system }) },
    });
  try {
    return await keepAsking(studio.clock, question, {
      tag: "[gemini]",
      canPass: isOverloaded,
      patience: 6000,
    });
  } catch (error) {
    throw new Error(googleErrorText(error), { cause: error });
  }
}

/** For a moment, several times a day. A take would be filmed without its place, because nobody described that. */
function isOverloaded(error: unknown): boolean {
  return Object(error).status === 503;
}

export interface StreamedText {
  text: string;
  inputTokens: number;
  outputTokens: number;
  /** The model stopped because it had said as much as it may, not because it was done. */
  isCutOff: boolean;
}

/** Asks for a long text and tells each piece as it comes. `isStopped` is asked before each: then the rest isn't
 *  waited for. Thinking would count as part of the answer, so there is none. */
export async function streamText(
  studio: Studio,
  {
    model = geminiTextModel,
    prompt,
    system,
    config,
  }: Omit<GeminiQuestion, "prompt" | "pictures"> & {
    prompt: string | Content[];
  },
  tell: (piece: string) => void,
  isStopped: () => boolean = () => false,
): Promise<StreamedText> {
  const google = await createGenAiClient(studio);
  const streamed: StreamedText = { text: "", inputTokens: 0, outputTokens: 0, isCutOff: false };
  try {
    const stream = await google.models.generateContentStream({
      model,
      contents: prompt,
      config: { thinkingConfig: { thinkingBudget: 0 }, ...config, systemInstruction: system },
    });
    for await (const { text, usageMetadata, candidates } of stream) {
      if (isStopped()) break;
      if (text) {
        streamed.text += text;
        tell(text);
      }
      streamed.inputTokens = usageMetadata?.promptTokenCount || streamed.inputTokens;
      streamed.outputTokens = usageMetadata?.candidatesTokenCount || streamed.outputTokens;
      if (candidates?.[0]?.finishReason === "MAX_TOKENS") streamed.isCutOff = true;
    }
    return streamed;
  } catch (error) {
    throw new Error(googleErrorText(error), { cause: error });
  }
}
