import type { DialogueLine } from "./director.ts";

/** How the lines of a scene are written into the prompts of the planners and the video models, and how long it
 *  takes to speak them. */

/** A line in double quotes. Quotes inside it become single ones, or the line would end there. */
export function quotedLine(text: string): string {
  return `"${withSingleQuotes(text)}"`;
}

/** For whatever a model may copy a line from. */
export function withSingleQuotes(text: string): string {
  return text.replaceAll('"', "'");
}

/** `[ANNA]: "Come in."` */
export function dialogueCue(speaker: string, text: string): string {
  return `[${speaker}]: ${quotedLine(text)}`;
}

/** A line that is heard while nobody on screen speaks. */
export function narrationCue(text: string): string {
  return `${narration}: ${quotedLine(text)}`;
}

const narration = "(Offscreen voice-over narration — no one on screen speaks or moves their lips)";

/** Every cue of a prompt, in its order. */
export function cuesIn(prompt: string): string[] {
  return prompt.match(cues) ?? [];
}

export function withoutCues(prompt: string): string {
  return prompt.replace(cues, " ");
}

/** A cue as several that have at most so many characters each. They end with a sentence where they can, else with a
 *  word. */
export function dividedCue(cue: string, length: number): string[] {
  if (cue.length <= length) return [cue];
  const start = cue.indexOf('"') + 1;
  const room = Math.max(50, Math.floor(length) - start - 1);
  const piece = new RegExp(`.{1,${room - 1}}[.!?…](?=\\s|$)|.{1,${room}}(?=\\s|$)|.{1,${room}}`, "gsu");
  const texts = cue.slice(start, -1).match(piece) ?? [];
  return texts.flatMap((text) => (text.trim() ? `${cue.slice(0, start)}${text.trim()}"` : []));
}

/** Shortens a prompt to a number of characters. The action gives way, the last first; what is spoken stays whole,
 *  even where it is longer by itself. `cue` is the form of the spoken lines, without groups. */
export function shortenAroundCues(prompt: string, length: number, cue = cues): string {
  // Every second piece is a cue.
  const pieces = prompt.split(new RegExp(`(${cue.source})`));
  for (let i = pieces.length - 1; i >= 0; i -= 2) {
    const excess = pieces.join("").length - length;
    if (excess <= 0) break;
    pieces[i] = `${pieces[i]!.slice(0, -excess - 1).replace(/\s*\S*$/, "")} `;
  }
  return pieces.join("").trim();
}

const cues = /(?:\[[^\]]+\]|\(Offscreen voice-over narration[^)]*\)):\s*"[^"]*"/g;

/** Seconds for a take that holds these lines, between 5 and 15; 8 without lines. */
export function estimateDialogueDuration(lines: readonly Pick<DialogueLine, "text">[]): number {
  if (lines.length === 0) return 8;
  const words = lines.flatMap(({ text }) => text.split(/\s+/).filter(Boolean)).length;
  return Math.min(15, Math.max(5, Math.round(words / 2.2 + 0.5 * lines.length + 2)));
}
