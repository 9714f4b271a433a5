/** Ids are a kind, the time in milliseconds and a random tail. Two ids of one process never share a time,
 *  so even the ids that are made of the time alone (`anchor`, `project`) cannot repeat. */

let lastTime = 0;

/** The present time in milliseconds, moved on by one when it was already given out. */
export function uniqueTime(now = Date.now()): number {
  lastTime = Math.max(now, lastTime + 1);
  return lastTime;
}

/** Up to `length` random base-36 characters. */
export function randomTail(length = 9): string {
  return Math.random()
    .toString(36)
    .slice(2, 2 + length)
    .padEnd(Math.min(length, 4), "0");
}

/** `clip_1767225600000_k3j9x0a2b` */
export function newId(prefix: string): string {
  return `${prefix}_${uniqueTime()}_${randomTail()}`;
}

/** `wardrobe-1767225600000-k3j9x0a2b`: the cast is written with dashes. */
export function newCastId(prefix: string, tailLength = 9): string {
  return `${prefix}-${uniqueTime()}-${randomTail(tailLength)}`;
}
