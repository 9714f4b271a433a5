/** Which of these things a text names first. People say what matters first and add the rest. */
export function firstNamed<Kind extends { words: RegExp }>(
  text: string,
  kinds: Kind[],
): { kind: Kind; at: number } | undefined {
  let first: { kind: Kind; at: number } | undefined;
  for (const kind of kinds) {
    const at = text.search(kind.words);
    if (at >= 0 && at < (first?.at ?? Number.POSITIVE_INFINITY)) first = { kind, at };
  }
  return first;
}
