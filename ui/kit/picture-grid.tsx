import { type CSSProperties, type ReactNode, useCallback, useLayoutEffect, useRef, useState } from "react";

export interface PictureGridProps<Item> {
  label: string;
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** One cell. It is given its size, and fills it. */
  draw: (item: Item, index: number) => ReactNode;
  /** As many columns as fit with pictures of at least so many pixels. */
  least?: number;
  /** Width to height of a picture. */
  aspect?: number;
  /** Pixels for words below each picture. */
  foot?: number;
  gap?: number;
}

/** Hundreds of pictures, of which only those in sight, and a screen around them, are in the page. It is as high as all
 *  of them: what it stands in scrolls. */
export function PictureGrid<Item>({
  label,
  items,
  keyOf,
  draw,
  least = 120,
  aspect = 16 / 9,
  foot = 0,
  gap = 8,
}: PictureGridProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  const [{ columns, width, first, last }, setView] = useState({ columns: 1, width: 0, first: 0, last: 0 });
  const rowHeight = width / aspect + foot + gap;

  const look = useCallback(() => {
    const { top, width: whole } = list.current!.getBoundingClientRect();
    if (whole === 0) return;
    const columns = Math.max(1, Math.floor((whole + gap) / (least + gap)));
    const width = (whole - gap * (columns - 1)) / columns;
    const rowHeight = width / aspect + foot + gap;
    // Steps of four rows: most scrolling draws nothing anew.
    const rowAt = (y: number) => Math.floor((y - top) / rowHeight / 4) * 4;
    const first = Math.max(0, rowAt(-innerHeight)) * columns;
    const last = Math.max(0, rowAt(2 * innerHeight) + 4) * columns;
    setView((before) =>
      before.columns === columns && before.width === width && before.first === first && before.last === last
        ? before
        : { columns, width, first, last },
    );
  }, [least, aspect, foot, gap]);

  useLayoutEffect(() => {
    look();
    const watching = new ResizeObserver(look);
    watching.observe(list.current!);
    // Scrolling doesn't bubble, and what scrolls may be any of those around it.
    document.addEventListener("scroll", look, { capture: true, passive: true });
    return () => {
      watching.disconnect();
      document.removeEventListener("scroll", look, { capture: true });
    };
  }, [look]);

  const rows = Math.ceil(items.length / columns);
  const style: CSSProperties = {
    display: "grid",
    gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
    gridAutoRows: rowHeight - gap,
    gap,
    alignContent: "start",
    height: rows > 0 ? rows * rowHeight - gap : 0,
    paddingTop: (first / columns) * rowHeight,
  };
  return (
    <ul ref={list} aria-label={label} style={style}>
      {width > 0 &&
        items.slice(first, last).map((item, position) => (
          <li
            key={keyOf(item)}
            aria-setsize={items.length}
            aria-posinset={first + position + 1}
            style={{ minWidth: 0 }}
          >
            {draw(item, first + position)}
          </li>
        ))}
    </ul>
  );
}
