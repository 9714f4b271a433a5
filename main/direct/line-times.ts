/** A shot, or a clip, with what is said in it. */
export interface SpokenShot<Line> {
  /** Seconds from the start of the take. */
  startsAt: number;
  /** In the order in which they are heard. */
  lines: Line[];
}

/** Gives each line its time: a moment after the cut to its shot, and after the line ahead. One that is longer than its
 *  shot runs on under the next. What would end after the take starts earlier; pauses shrink before a word is cut. */
export function timeLines<Line extends { characterName: string; seconds: number }>(
  shots: SpokenShot<Line>[],
  takeSeconds: number,
): (Line & { at: number })[] {
  const timed: (Line & { at: number })[] = [];
  let spoken = 0;
  for (const { startsAt, lines } of shots) {
    for (const line of lines) {
      const ahead = timed.at(-1);
      // Somebody who goes on does so after a pause or an action.
      const pause = ahead?.characterName === line.characterName ? 1 : moment;
      const at = Math.max(startsAt + moment, ahead ? ahead.at + ahead.seconds + pause : 0);
      timed.push({ ...line, at });
      spoken += line.seconds;
    }
  }

  let latestEnd = Math.max(takeSeconds, spoken);
  const pause = Math.min(moment, (latestEnd - spoken) / timed.length);
  for (const line of timed.toReversed()) {
    line.at = Math.min(line.at, latestEnd - line.seconds);
    latestEnd = line.at - pause;
  }
  return timed;
}

const moment = 0.3;
