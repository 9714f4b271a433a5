import { cuesIn, readCue, secondsToSay } from "../../../common/spoken-lines.ts";
import { sum } from "../../../common/sum.ts";
import { minShotSeconds } from "./limits.ts";

/** What it takes to say the lines of a shot, with a moment around them. */
export function secondsForWords({ prompt }: { prompt: string }): number {
  const seconds = sum(cuesIn(prompt).map((cue) => secondsToSay(readCue(cue).text)));
  return seconds > 0 ? Math.ceil(seconds + 1) : 0;
}

/** Gives each part what the shortest shot lasts. The other seconds go, one by one, to the part that lacks most of its first
 *  wish, then of the next one, and in the end to the shortest. */
export function handOut(seconds: number, ...wishes: number[][]): number[] {
  const parts = wishes[0]!.length;
  const lengths = Array<number>(parts).fill(Math.min(minShotSeconds, Math.floor(seconds / parts)));
  for (let left = seconds - sum(lengths); left > 0; left--) {
    const lacking = wishes.map((wish) => wish.map((wished, i) => wished - lengths[i]!));
    const most =
      lacking.find((parts) => parts.some((missing) => missing > 0)) ?? lengths.map((length) => -length);
    lengths[most.indexOf(Math.max(...most))]! += 1;
  }
  return lengths;
}
