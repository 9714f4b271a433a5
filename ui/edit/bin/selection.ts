/** Takes that are chosen together, and the one from which Shift reaches. */
export interface Selection {
  ids: ReadonlySet<string>;
  anchor?: string;
}

export const nothingChosen: Selection = { ids: new Set() };

/** After a press on a take. `order` has all takes of the bin as they stand there, folded scenes included. */
export function pressed(
  before: Selection,
  id: string,
  { isAdding, isReaching }: { isAdding: boolean; isReaching: boolean },
  order: readonly string[],
): Selection {
  const { ids, anchor } = before;
  if (isAdding) return { ids: ids.symmetricDifference(new Set([id])), anchor: id };
  if (!isReaching || anchor === undefined) return { ids: new Set(), anchor: id };
  const [from, to] = [order.indexOf(anchor), order.indexOf(id)];
  if (from < 0 || to < 0) return before;
  return { ids: new Set(order.slice(Math.min(from, to), Math.max(from, to) + 1)), anchor };
}
