import type { AdChatRequest, StreamChunkEvent } from "../../bridge/contracts/assistant.ts";
import type { Studio } from "../studio.ts";
import { filmReport } from "./film-report.ts";
import { persona } from "./persona.ts";
import { streamToWindow } from "./stream.ts";

/** Answers the film-maker. The whole conversation comes with each request. */
export async function chat(studio: Studio, request: AdChatRequest, push: (chunk: StreamChunkEvent) => void) {
  const { messages, userMessage, attachmentName, attachmentText } = request;
  if (typeof userMessage !== "string" || !Array.isArray(messages)) {
    throw new Error("A chat needs a message and what was said before.");
  }
  console.log(
    `[ad:chat] called — userMessage: ${userMessage.slice(0, 80)} | attachmentName: ${attachmentName ?? "none"} | attachmentTextLength: ${attachmentText?.length ?? 0} | attachmentPreview: ${attachmentText?.slice(0, 80) || "none"}`,
  );
  const system = `${persona(studio.markup)}\n\n${filmNow(await filmReport(studio), request)}`;
  const turn = (role: string, text: string) => ({ role, parts: [{ text }] });
  const answer = await streamToWindow(studio, {
    question: {
      prompt: [
        ...messages.map(({ role, content }) => turn(role === "assistant" ? "model" : "user", content)),
        turn("user", userMessage),
      ],
      system,
      config: { temperature: 0.75 },
    },
    push,
    // Not every answer says what it cost.
    closing: ({ text, inputTokens, outputTokens }) => ({
      inputTokens: inputTokens || Math.ceil(system.length / 4),
      outputTokens: outputTokens || Math.ceil(text.length / 4),
    }),
  });
  if (answer.error) console.error("[ad:chat] Gemini stream error:", answer.error);
  return answer;
}

function filmNow(
  report: string,
  { liveScreenplayText = "", costBreakdownText = "", attachmentText = "", attachmentName }: AdChatRequest,
): string {
  return [
    `Current project state:\n${report}`,
    `CURRENT SCREENPLAY IN EDITOR (live, authoritative — use this, not any saved file):\n${liveScreenplayText.trim() || "(empty — no script written yet)"}`,
    costBreakdownText.trim(),
    attachmentText.trim() &&
      `ATTACHED FILE — "${attachmentName || "file"}" (the filmmaker just dropped this into the chat. It is the working material for whatever they ask next. Use it directly, without asking which file is meant.)\n${attachmentText.trim()}`,
  ]
    .filter(Boolean)
    .join("\n\n");
}
