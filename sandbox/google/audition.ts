import { diceOf } from "../media/dice.ts";
import type { Question } from "./question.ts";

/** An audition of one or two shots that speaks the lines it was given, word for word. */
export function planAudition({ said }: Question): object {
  const count = Number(said.match(/Shots: (\d+)/)?.[1] ?? 1);
  const total = Number(said.match(/Total duration: ([\d.]+)s/)?.[1] ?? 8);
  const split =
    said
      .match(/Split ~([\d.]+)s \/ ([\d.]+)s/)
      ?.slice(1)
      .map(Number) ?? [];
  const limit = Number(said.match(/Max (\d+) characters/)?.[1] ?? 800);
  const opening = said.match(/START masterPrompt[^\n]*\n\s*"([\s\S]*?)"\s*(?:\n|Then)/)?.[1] ?? "";
  const closing = said.match(/End with: '([^']*)'/)?.[1] ?? "";
  const actors = [...said.matchAll(/^(@Element\d+) \(([^)]*)\): (.*)$/gm)].map(
    ([, tag, , looks]) => `${tag}: ${looks}.`,
  );
  const lines = [...said.matchAll(/^([^\n"(]+?)(?: \((@Element\d+)\))?: "(.*)"$/gm)].map(
    ([, name, tag, text]) => {
      const voice = diceOf(name!).pick(["low and steady", "warm", "clipped", "soft-spoken", "restless"]);
      return `[CHARACTER: ${tag ?? name}, ${voice}]: '${text}'`;
    },
  );

  const beats = ["A short look.", "A breath.", "The pages sink.", "A small nod."];
  const shots = Array.from({ length: count }, (_, i) => {
    const mine = lines.slice(
      Math.round((i * lines.length) / count),
      Math.round(((i + 1) * lines.length) / count),
    );
    const frame =
      actors.length === 1
        ? "Medium shot, glancing at the script pages."
        : `Medium ${actors.length > 2 ? "group shot" : "two-shot"}, eyes on each other, script pages in hand.`;
    const played = mine
      .flatMap((line, j) => (j > 0 ? [beats[(i + j) % beats.length]!, line] : [line]))
      .join(" ");
    // Acting beats go before words do.
    const prompt = `${frame} ${played}`.length <= limit ? `${frame} ${played}` : mine.join(" ");
    return { prompt, duration: split[i] ?? total / count };
  });
  return { masterPrompt: [opening, ...actors, closing].filter(Boolean).join(" "), shots };
}
