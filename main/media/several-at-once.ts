/** Does the same work for many things, so many at a time. After a failure nothing new is begun, and it is told when the
 *  rest has come to its end. */
export async function severalAtOnce<Item>(
  count: number,
  items: Iterable<Item>,
  work: (item: Item) => Promise<unknown>,
): Promise<void> {
  // Whoever leaves a loop over a generator by an error ends it for all others.
  const next = (function* () {
    yield* items;
  })();
  const lanes = Array.from({ length: count }, async () => {
    for (const item of next) await work(item);
  });
  await Promise.allSettled(lanes);
  await Promise.all(lanes);
}
