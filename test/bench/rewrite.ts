/*
 * Times a single run of `diffScriptLines` on the text lines of a feature film and an altered copy
 * of them.
 */
import { diffScriptLines } from "../../common/screenplay/line-diff.ts";
import type { Benchmark } from "../bench.ts";
import { featureFilm } from "../feature-film.ts";

export const rewrite: Benchmark = {
  name: "a feature film and its rewrite, compared line by line",
  async run() {
    const lines = featureFilm().screenplay!.content.map((block) =>
      (block.content ?? []).map(({ text }) => text ?? "").join(""),
    );
    // Of every three lines the first is extended and followed by a new one, so 9 lines become 12.
    const rewritten = lines.flatMap((line, i) =>
      i % 3 === 0 ? [`${line} in cold blue light`, "A slow push in on the wet glass."] : [line],
    );
    const started = performance.now();
    diffScriptLines(lines, rewritten);
    return `${Math.round(performance.now() - started)} ms for ${lines.length} and ${rewritten.length} lines`;
  },
};
