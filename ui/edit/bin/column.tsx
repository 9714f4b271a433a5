import type { CSSProperties, ReactNode } from "react";
import styles from "./bin.module.css";
import { useInSight } from "./in-sight.ts";

/** Pixels from one column, and from one card, to the next. */
export const columnWidth = 96;
const cardHeight = 73;

/** Cards below a name. Those out of sight are not drawn: a feature has thousands. */
export function Column<Item extends { id: string }>({
  place,
  header,
  items,
  card: Card,
}: {
  place: number;
  header: ReactNode;
  items: readonly Item[];
  card: (item: Item) => ReactNode;
}) {
  const { ref, range } = useInSight(cardHeight, "y");
  return (
    <section className={styles.column} style={{ left: place * columnWidth }}>
      {header}
      <div ref={ref} className={styles.cards} data-scrolls="y">
        <div style={{ height: items.length * cardHeight }}>
          {items.slice(...range).map((item, order) => (
            <div
              key={item.id}
              className={styles.place}
              style={{ "--top": `${(range[0] + order) * cardHeight}px` } as CSSProperties}
            >
              {Card(item)}
            </div>
          ))}
        </div>
      </div>
    </section>
  );
}
