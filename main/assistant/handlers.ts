import { answering, handlers, inOpenFilm, pushToFirstWindow } from "../handlers.ts";
import { flushProject } from "../storage/flush-project.ts";
import { createSnapshot } from "../storage/snapshots.ts";
import type { Studio } from "../studio.ts";
import { chat } from "./chat.ts";
import { loadMarks, saveMarks } from "./marks.ts";
import { createOptimiser, optimiseScript } from "./optimise.ts";
import { readDroppedFile } from "./read-file.ts";
import { streamToWindow } from "./stream.ts";
import { newScenes, wholeScript } from "./write-script.ts";

/** The Assistant Director. */
export function assistantHandlers(studio: Studio) {
  const optimiser = createOptimiser(studio);
  return handlers({
    "screenplay:optimize": async ({ scriptText }) => ({
      optimized: await optimiseScript(studio, scriptText),
    }),
    "screenplay:optimize-stream": ({ scriptText }, page) =>
      optimiser.stream(scriptText, (chunk) => page.push("screenplay:optimize-chunk", chunk)),
    "screenplay:optimize-abort"() {
      optimiser.stop();
      return { success: true };
    },
    "screenplay:save-marks": ({ markedTexts }, page) =>
      inOpenFilm(studio, page, (film) => {
        saveMarks(film, markedTexts);
        return { success: true };
      }),
    "screenplay:load-marks": () => ({ markedTexts: loadMarks(studio.project.path) }),

    "ad:chat": (request) =>
      chat(studio, request, (chunk) => pushToFirstWindow(studio, "ad:stream-chunk", chunk)),
    "ad:write-script": async (request, page) =>
      streamToWindow(studio, {
        question: await wholeScript(studio, request),
        push: (chunk) => page.push("ad:script-chunk", chunk),
      }),
    "ad:append-script": (request, page) =>
      streamToWindow(studio, {
        question: newScenes(request),
        push: (chunk) => page.push("ad:append-chunk", chunk),
      }),

    /** Before the assistant changes anything. The last words on the page are to be in it too. */
    async "ad:create-snapshot"() {
      if (!studio.project.path) return { success: false, filename: null };
      const [window] = studio.desktop.windows();
      if (window) await flushProject(window, { mayAsk: false });
      const filename = createSnapshot(studio, "assistant-director", { source: "assistant-director" });
      return { success: filename !== null, filename };
    },
    "ad:extract-file": (request) => answering(null, () => readDroppedFile(studio, request)),
  });
}
