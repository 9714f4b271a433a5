import { unspaced } from "../../../common/screenplay/unspaced.ts";
import { shortenAroundCues } from "../../../common/spoken-lines.ts";

/** Spoken lines as an audition's shots hold them: `[CHARACTER: @Element1, natural]: 'Come in.'` */
export function auditionCue(speaker: string, text: string): string {
  return `[CHARACTER: ${speaker}, natural]: '${text}'`;
}

/** A line ends at a quote after which something new begins; any other is an apostrophe. Some models prefer double
 *  quotes. */
const cues = new RegExp(
  String.raw`\[[^\]]+\]:\s*(?:"[^"]*"|'[\s\S]*?'(?=\s*$|\s*\[|\s+[\p{Lu}\p{Lo}]|${unspaced.source}))`,
  "u",
);

/** Shortens a shot to a number of characters. Its action gives way, its lines stay whole. */
export function shortenShot(prompt: string, length: number): string {
  return shortenAroundCues(prompt, length, cues);
}
