import type { StreamAnswer, StreamChunkEvent } from "../../bridge/contracts/assistant.ts";
import { messageOf } from "../../common/result.ts";
import { type StreamedText, streamText } from "../services/gemini/ask.ts";
import type { Studio } from "../studio.ts";

export interface Stream {
  question: Parameters<typeof streamText>[1];
  push: (chunk: StreamChunkEvent) => void;
  /** What the last chunk says besides that it is the last. */
  closing?: (streamed: StreamedText) => Partial<StreamChunkEvent>;
  isStopped?: () => boolean;
}

/** Streams an answer of the language model to a window: pieces as they are written, then one chunk that closes the
 *  stream, also when it failed. */
export async function streamToWindow<Closing extends Partial<StreamChunkEvent> = object>(
  studio: Studio,
  { question, push, closing, isStopped }: Stream & { closing?: (streamed: StreamedText) => Closing },
): Promise<StreamAnswer & Partial<Closing>> {
  try {
    const streamed = await streamText(studio, question, (text) => push({ text, done: false }), isStopped);
    const last = closing?.(streamed);
    push({ text: "", done: true, ...last });
    return { success: true, ...last } as StreamAnswer & Partial<Closing>;
  } catch (error) {
    push({ error: messageOf(error), done: true });
    return { error: messageOf(error) } as StreamAnswer & Partial<Closing>;
  }
}
