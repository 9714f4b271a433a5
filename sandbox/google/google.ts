import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { isPicture } from "../media/is-picture.ts";
import type { Answer, Call, Sandbox, Service } from "../service.ts";
import { answerWithPicture, asksForUnknownShape } from "./pictures.ts";
import { type Question, readQuestion } from "./question.ts";
import { answerTo } from "./texts.ts";
import { filmOperation, startFilming } from "./veo.ts";

/** Stands in for Google's generative AI: language and picture models answer at once, video models start an operation
 *  that one asks about. */
export const google: Service = async (call, sandbox) => {
  const key = call.headers["x-goog-api-key"] ?? call.query.get("key");
  if (key !== sandbox.settings.GEMINI_API_KEY) {
    return failure(401, "UNAUTHENTICATED", "API key not valid. Please pass a valid API key.");
  }
  const [, model = "", method = ""] = call.path.match(/^\/v\d\w*\/models\/([^:/]+):(\w+)$/) ?? [];
  const [, operation = ""] = call.path.match(/^\/v\d\w*\/(models\/[^/]+\/operations\/[^/]+)$/) ?? [];
  if (operation) return filmOperation(operation) ?? failure(404, "NOT_FOUND", `${operation} is not found.`);
  if (method === "predictLongRunning") return startFilming(call, model, sandbox);
  if (method === "generateContent" || method === "streamGenerateContent")
    return generate(call, model, method, sandbox);
  return failure(404, "NOT_FOUND", `${call.path} is not found for API version v1beta.`);
};

async function generate(call: Call, model: string, method: string, sandbox: Sandbox): Promise<Answer> {
  const endpoint = `google${call.path}`;
  const question = readQuestion(call, model);
  if (!question.said && question.pictures.length === 0 && question.documents.length === 0) {
    return failure(400, "INVALID_ARGUMENT", "GenerateContentRequest.contents: contents is not specified");
  }
  if ((await Promise.all(question.pictures.map(isPicture))).includes(false)) {
    return failure(400, "INVALID_ARGUMENT", "Unable to process input image.");
  }
  // A streamed answer comes slowly, any other late.
  const slow = method === "streamGenerateContent" ? sandbox.takeSwitch("slow", endpoint) : undefined;
  if (question.wantsPicture && asksForUnknownShape(question)) {
    return failure(400, "INVALID_ARGUMENT", "aspect_ratio must be one of the supported values.");
  }
  await sandbox.delay(endpoint);
  if (sandbox.takeSwitch("content-refusal", endpoint) ?? sandbox.takeSwitch("likeness-refusal", endpoint)) {
    return {
      body: response(question, [], { finishReason: question.wantsPicture ? "IMAGE_SAFETY" : "SAFETY" }),
    };
  }
  const parts = await partsFor(question, endpoint, sandbox);
  const { said, finishReason } = withinLimit(question, parts);
  if (method === "generateContent") return { body: response(question, said, { finishReason }) };
  return {
    headers: { "content-type": "text/event-stream" },
    body: piecemeal(question, said, finishReason, slow?.seconds),
  };
}

type Part = { text: string } | { inlineData: { mimeType: string; data: string } };

async function partsFor(question: Question, endpoint: string, sandbox: Sandbox): Promise<Part[]> {
  if (sandbox.takeSwitch("empty-result", endpoint)) return [];
  const reply = sandbox.takeReply(endpoint);
  if (reply !== undefined) return [{ text: typeof reply === "string" ? reply : JSON.stringify(reply) }];
  if (!question.wantsPicture) return [{ text: await answerTo(question, sandbox) }];
  const talk = { text: "Here is the picture you asked for." };
  if (sandbox.takeSwitch("text-only", endpoint)) return [talk];
  const picture = { inlineData: await answerWithPicture(question, sandbox) };
  // The real models say something first now and then.
  return question.said.length % 2 === 0 ? [talk, picture] : [picture];
}

/** A model stops in the middle of a word once it has said as much as it may. */
function withinLimit(question: Question, parts: Part[]): { said: Part[]; finishReason: string } {
  const most = 4 * Number(question.config.maxOutputTokens ?? Number.POSITIVE_INFINITY);
  const isWhole = parts.every((part) => !("text" in part) || part.text.length <= most);
  if (isWhole) return { said: parts, finishReason: "STOP" };
  const said = parts.map((part) => ("text" in part ? { text: part.text.slice(0, most) } : part));
  return { said, finishReason: "MAX_TOKENS" };
}

function response(question: Question, parts: Part[], { finishReason }: { finishReason?: string }) {
  const written = parts.reduce((sum, part) => sum + ("text" in part ? tokens(part.text) : 1290), 0);
  return {
    candidates: [{ content: { role: "model", parts }, finishReason, index: 0 }],
    usageMetadata: usage(question, written),
    modelVersion: question.model,
    responseId: randomUUID(),
  };
}

function usage(question: Question, written: number) {
  const read = tokens(question.text) + 258 * question.pictures.length;
  return { promptTokenCount: read, candidatesTokenCount: written, totalTokenCount: read + written };
}

const tokens = (text: string) => Math.ceil(text.length / 4);

/** The text in some twenty pieces, as if it were being written: a few hundredths of a second apart, or all of them
 *  within so many seconds. */
async function* piecemeal(
  question: Question,
  parts: Part[],
  finishReason: string,
  seconds?: number,
): AsyncGenerator<string> {
  const text = parts.map((part) => ("text" in part ? part.text : "")).join("");
  const size = Math.max(40, Math.ceil(text.length / 20));
  for (let at = 0; at < Math.max(1, text.length); at += size) {
    const last = at + size >= text.length;
    const piece = response(question, [{ text: text.slice(at, at + size) }], {
      finishReason: last ? finishReason : undefined,
    });
    const usageMetadata = usage(question, tokens(text.slice(0, at + size)));
    yield `data: ${JSON.stringify({ ...piece, usageMetadata })}\r\n\r\n`;
    if (!last || seconds) await wait(seconds ? (seconds * 1000) / Math.ceil(text.length / size) : 15);
  }
}

export function failure(code: number, status: string, message: string): Answer {
  return { status: code, body: { error: { code, message, status } } };
}
