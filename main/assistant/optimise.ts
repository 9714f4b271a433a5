import type { StreamAnswer, StreamChunkEvent } from "../../bridge/contracts/assistant.ts";
import { demandText } from "../services/gemini/ask.ts";
import type { Studio } from "../studio.ts";
import { streamToWindow } from "./stream.ts";

const config = { temperature: 0.4 };

/** The whole script, rewritten so that a video model can film it: what happens and what is said stays. */
export function optimiseScript(studio: Studio, scriptText: string): Promise<string> {
  return demandText(studio, { prompt: scriptText, system: supervisor, config });
}

/** The same, told as it is written. There is one such stream at a time: a new one ends the last. */
export function createOptimiser(studio: Studio) {
  let present = { isStopped: false };

  return {
    async stream(
      scriptText: string,
      push: (chunk: StreamChunkEvent) => void,
    ): Promise<StreamAnswer & { aborted?: true }> {
      present.isStopped = true;
      const mine = { isStopped: false };
      present = mine;
      const answer = await streamToWindow(studio, {
        question: { prompt: scriptText, system: cinematographer, config },
        // The window that began a new one has no ear for the last one's rest.
        push: (chunk) => present === mine && push(chunk),
        isStopped: () => mine.isStopped,
        closing: ({ inputTokens, outputTokens, isCutOff }) => ({
          inputTokens,
          outputTokens,
          ...(mine.isStopped && { aborted: true as const }),
          ...(isCutOff && { truncated: true as const }),
        }),
      });
      const { success, error, aborted } = answer;
      return success ? { success, ...(aborted && { aborted }) } : { error };
    },
    stop(): void {
      present.isStopped = true;
    },
  };
}

const supervisor = `You are a screenplay supervisor for AI video production. Rewrite the screenplay so that an AI video model can film every scene of it.

1. Story, characters and emotional beats stay identical. You are not a co-writer.
2. Make scene headings and action lines visually specific: camera angles, lighting, exact movement.
3. Replace abstract emotions by behaviour that can be observed.
4. Take out action that a video model cannot render: crowds of thousands, rapid cuts inside one action line, impossible physics.
5. Add brief parentheticals where they help the delivery of a line. Do not over-direct.
6. Dialogue stays verbatim, unless it refers to something that cannot be shown.
7. Answer with the screenplay only, in Fountain plain text: no explanation, no preamble, no Markdown fences.`;

const cinematographer = `You are a screenplay supervisor and cinematographer for AI video production. You add real cinematographic detail to a screenplay and keep its author's story, characters and voice.

FOUNTAIN FORMAT
Every change of element needs a blank line, except inside one character's dialogue block: the character's name, a parenthetical and the dialogue follow each other directly. Character names stand in capitals, without a colon. A camera phrase (wide shot, close on, drone shot) always stands inside a sentence, never on a line of its own: a line that holds nothing else breaks the script.

Example:

EXT. MARKET STREET - DAY

In a wide shot, LENA crosses the wet street between two trams, her red coat the only colour in the grey light.

LENA
I said noon.

EXT. OPEN ROAD - SUNSET

The camera glides low behind a lone van as the sun turns the dust to gold.

CONTENT
1. Dialogue is verbatim, word for word.
2. Story, characters and beats are identical.
3. Enhance action lines actively: framing, lighting, colours, textures and movement, written into the sentences.
4. Replace vague feelings by behaviour that can be observed.
5. Give short or thin scenes more action lines, always as full sentences.
6. Mend errors of format without changing the content.
7. Answer with Fountain plain text only: the whole screenplay, no explanation, no Markdown.`;
