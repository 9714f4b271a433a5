import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { isPicture } from "../media/is-picture.ts";
import type { Answer, Call, Sandbox, Service } from "../service.ts";
import { paints, thoughtsOf, whyMissing, wrongField } from "./models.ts";
import { answerWithPicture, asksForUnknownShape } from "./pictures.ts";
import { type Question, readQuestion } from "./question.ts";
import { answerTo } from "./texts.ts";

/** Stands in for Google's generative AI, as a key that was made this week meets it. */
export const google: Service = async (call, sandbox) => {
  const key = call.headers["x-goog-api-key"] ?? call.query.get("key");
  if (key !== sandbox.settings.GEMINI_API_KEY) {
    const details = [{ reason: "API_KEY_INVALID", domain: "googleapis.com" }];
    return failure(400, "INVALID_ARGUMENT", "API key not valid. Please pass a valid API key.", details);
  }
  const [, model = "", method = ""] = call.path.match(/^\/v1beta\/models\/([^:/]+)(?::(\w+))?$/) ?? [];
  if (call.method === "GET" && model && !method && !whyMissing(model))
    return { body: { name: `models/${model}` } };
  if (method !== "generateContent" && method !== "streamGenerateContent")
    return failure(404, "NOT_FOUND", `${call.path} is not found for API version v1beta.`);
  const missing = whyMissing(model);
  return missing ? failure(404, "NOT_FOUND", missing) : generate(call, model, method, sandbox);
};

async function generate(call: Call, model: string, method: string, sandbox: Sandbox): Promise<Answer> {
  const endpoint = `google${call.path}`;
  const question = readQuestion(call, model);
  if (!question.said && question.pictures.length === 0 && question.documents.length === 0) {
    return failure(400, "INVALID_ARGUMENT", "GenerateContentRequest.contents: contents is not specified");
  }
  const wrong = wrongField(question);
  if (wrong) return failure(400, "INVALID_ARGUMENT", wrong);
  if ((await Promise.all(question.pictures.map(isPicture))).includes(false)) {
    return failure(400, "INVALID_ARGUMENT", "Unable to process input image.");
  }
  // A streamed answer comes slowly, any other late.
  const slow = method === "streamGenerateContent" ? sandbox.takeSwitch("slow", endpoint) : undefined;
  if (paints(model) && asksForUnknownShape(question)) {
    return failure(400, "INVALID_ARGUMENT", "aspect_ratio must be one of the supported values.");
  }
  await sandbox.delay(endpoint);
  if (sandbox.takeSwitch("content-refusal", endpoint) ?? sandbox.takeSwitch("likeness-refusal", endpoint)) {
    const refused = paints(model)
      ? response(question, [], { finishReason: "IMAGE_SAFETY" })
      : { promptFeedback: { blockReason: "PROHIBITED_CONTENT" }, usageMetadata: usage(question, 0) };
    return method === "generateContent" ? { body: refused } : { headers: streamed, body: piece(refused) };
  }
  const parts = await partsFor(question, endpoint, sandbox);
  const { said, finishReason } = withinLimit(question, parts);
  if (method === "generateContent") return { body: response(question, said, { finishReason }) };
  return {
    headers: streamed,
    body: piecemeal(question, said, finishReason, {
      seconds: slow?.seconds,
      breaksOff: Boolean(sandbox.takeSwitch("truncated", endpoint)),
    }),
  };
}

const streamed = { "content-type": "text/event-stream" };
const piece = (answer: object) => `data: ${JSON.stringify(answer)}\r\n\r\n`;

type Part = { text: string } | { inlineData: { mimeType: string; data: string }; thought?: true };

async function partsFor(question: Question, endpoint: string, sandbox: Sandbox): Promise<Part[]> {
  if (sandbox.takeSwitch("empty-result", endpoint)) return [];
  const reply = sandbox.takeReply(endpoint);
  if (reply !== undefined) return [{ text: typeof reply === "string" ? reply : JSON.stringify(reply) }];
  if (!paints(question.model)) return [{ text: await answerTo(question, sandbox) }];
  const talk = { text: "Here is the picture you asked for." };
  if (sandbox.takeSwitch("text-only", endpoint)) return [talk];
  const draft = { inlineData: { mimeType: "image/png", data: emptyPicture }, thought: true } as const;
  const picture = { inlineData: await answerWithPicture(question, sandbox) };
  // The real models say something first now and then.
  return question.said.length % 2 === 0 ? [talk, draft, picture] : [draft, picture];
}

/** One pixel. */
const emptyPicture =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

/** A model stops in the middle of a word once it has thought and said as much as it may. */
function withinLimit(question: Question, parts: Part[]): { said: Part[]; finishReason: string } {
  const limit = Number(question.config.maxOutputTokens ?? 65_536);
  const most = 4 * Math.max(0, limit - thoughtsOf(question));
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
  const thoughtsTokenCount = thoughtsOf(question);
  return {
    promptTokenCount: read,
    candidatesTokenCount: written,
    thoughtsTokenCount,
    totalTokenCount: read + written + thoughtsTokenCount,
  };
}

const tokens = (text: string) => Math.ceil(text.length / 4);

/** The text in some twenty pieces, as if it were being written: a few hundredths of a second apart, or all of them
 *  within so many seconds. */
async function* piecemeal(
  question: Question,
  parts: Part[],
  finishReason: string,
  { seconds, breaksOff }: { seconds?: number; breaksOff: boolean },
): AsyncGenerator<string> {
  const text = parts.map((part) => ("text" in part ? part.text : "")).join("");
  const size = Math.max(40, Math.ceil(text.length / 20));
  for (let at = 0; at < Math.max(1, text.length); at += size) {
    const last = at + size >= text.length;
    const answer = response(question, [{ text: text.slice(at, at + size) }], {
      finishReason: last ? finishReason : undefined,
    });
    yield piece({ ...answer, usageMetadata: usage(question, tokens(text.slice(0, at + size))) });
    if (breaksOff) {
      yield piece({ error: { code: 503, message: "The model is overloaded.", status: "UNAVAILABLE" } });
      return;
    }
    if (!last || seconds) await wait(seconds ? (seconds * 1000) / Math.ceil(text.length / size) : 15);
  }
}

function failure(code: number, status: string, message: string, details?: object[]): Answer {
  return { status: code, body: { error: { code, message, status, details } } };
}
