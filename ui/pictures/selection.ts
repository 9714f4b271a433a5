/** Pictures that were picked one after another, in this order. */
export interface PictureSelection {
  paths: ReadonlySet<string>;
  /** The last one that was clicked by itself: a range goes from there. */
  anchor: string | null;
}

export const nothingSelected: PictureSelection = { paths: new Set(), anchor: null };

/** A click selects a picture or lets it go. With `isRange` all from the anchor to it are added, where both stand in
 *  the same grid; the anchor stays. */
export function afterClick(
  { paths, anchor }: PictureSelection,
  path: string,
  grid: readonly string[],
  isRange: boolean,
): PictureSelection {
  const ends = [grid.indexOf(anchor ?? ""), grid.indexOf(path)].sort((one, other) => one - other);
  const [first = -1, last = -1] = ends;
  if (isRange && first >= 0) {
    return { paths: new Set([...paths, ...grid.slice(first, last + 1)]), anchor };
  }
  const next = new Set(paths);
  if (!next.delete(path)) next.add(path);
  return { paths: next, anchor: path };
}
