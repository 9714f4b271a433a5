export interface Span {
  from: number;
  to: number;
}

/** Times that were added up differ in their last digits. What is shorter is no gap. */
export const noTime = 1e-6;

/** Takes all of a stretch of time and answers those parts of it that nobody had before. `taken` stays in order and has
 *  no two spans that touch. */
export function takeFree(taken: Span[], { from, to }: Span): Span[] {
  const begin = firstEndingAfter(taken, from - noTime);
  const free: Span[] = [];
  const all = { from, to };
  let reached = from;
  let next = begin;
  for (let span = taken[next]; span && span.from <= to + noTime; span = taken[++next]) {
    if (span.from - reached > noTime) free.push({ from: reached, to: span.from });
    reached = Math.max(reached, span.to);
    all.from = Math.min(all.from, span.from);
    all.to = Math.max(all.to, span.to);
  }
  if (to - reached > noTime) free.push({ from: reached, to });
  taken.splice(begin, next - begin, all);
  return free;
}

function firstEndingAfter(spans: readonly Span[], time: number): number {
  let [low, high] = [0, spans.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (spans[middle]!.to < time) low = middle + 1;
    else high = middle;
  }
  return low;
}
