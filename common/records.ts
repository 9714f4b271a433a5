/** Changing records without touching what stays: whatever did not change keeps its identity, and with it the
 *  parts of the window that show it stay as they are. */

/** Whether both would be stored as the same text, with what JSON leaves out of a `Set` or `Map`. */
export function storedAlike(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one, withEntries) === JSON.stringify(other, withEntries);
}

function withEntries(_field: string, value: unknown): unknown {
  return value instanceof Set || value instanceof Map ? [...value] : value;
}

/** The same for two states of a film or a scene. They hold up to megabytes: what is the same record on both sides is
 *  never looked into. */
export function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!one || !other || typeof one !== "object" || typeof other !== "object") return false;
  if (one instanceof Date) return other instanceof Date && one.getTime() === other.getTime();
  const fields = Object.keys(one);
  return (
    fields.length === Object.keys(other).length &&
    fields.every((field) => field in other && isSame(one[field as never], other[field as never]))
  );
}

/** The record with the patch laid over it. A field that the patch names without a value is dropped. */
export function patched<Fields extends object>(record: Fields, patch: Partial<Fields>): Fields {
  const next = { ...record, ...patch };
  for (const field of Object.keys(patch) as (keyof Fields)[]) {
    if (patch[field] === undefined) delete next[field];
  }
  const isAsBefore = (Object.keys(patch) as (keyof Fields)[]).every((field) =>
    storedAlike(record[field], next[field]),
  );
  return isAsBefore ? record : next;
}

/** The list with one record changed. */
export function withChanged<Item extends { id: string }>(
  list: Item[],
  id: string,
  change: (item: Item) => Item,
): Item[] {
  return takeOver(
    list,
    list.map((item) => (item.id === id ? change(item) : item)),
  );
}

export function without<Item extends { id: string }>(list: Item[], id: string): Item[] {
  return takeOver(
    list,
    list.filter((item) => item.id !== id),
  );
}

/** The record with this id. A list is gone through once for all that ask: a timeline looks up thousands of takes. */
export function recordWithId<Item extends { id: string }>(
  list: readonly Item[],
  id: string | null | undefined,
): Item | undefined {
  let byId = indexes.get(list) as Map<string, Item> | undefined;
  if (!byId) {
    byId = new Map(list.toReversed().map((item) => [item.id, item]));
    indexes.set(list, byId);
  }
  return id ? byId.get(id) : undefined;
}

const indexes = new WeakMap<readonly unknown[], Map<string, unknown>>();

/** The next list, or the earlier one when both hold the same records. */
export function takeOver<List extends readonly unknown[]>(earlier: List, next: List): List {
  const isSame = earlier.length === next.length && next.every((item, index) => item === earlier[index]);
  return isSame ? earlier : next;
}

/** Answers the earlier list of a key as long as it holds the same records. A component may then select a part of a
 *  list and is drawn again only when that part changes. */
export function steadyLists<Item>(): (key: unknown, list: Item[]) => Item[] {
  const earlier = new Map<unknown, Item[]>();
  return (key, list) => {
    const steady = takeOver(earlier.get(key) ?? [], list);
    earlier.set(key, steady);
    return steady;
  };
}
