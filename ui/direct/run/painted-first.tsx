import type { BesidesFilming } from "../../../common/direct/besides-filming.ts";
import { dollars, picturesCost } from "../../../common/prices.ts";
import { counted } from "../../../common/words.ts";
import { useMarkup } from "../../stores/markup.ts";
import styles from "./run.module.css";

/** What is paid beside the filming, where a price is agreed to. */
export function PaintedFirst({ pictures, picturesIfRedressed: more }: BesidesFilming) {
  const markup = useMarkup();
  const price = (count: number) => dollars(picturesCost(count, markup));
  if (pictures + more === 0) return null;
  return (
    <p className={styles.besides}>
      {pictures > 0
        ? `What the scene lacks is painted first: up to ${counted(pictures, "picture")}, ${price(pictures)}`
        : `If their clothes change, up to ${counted(more, "picture")} ${more === 1 ? "is" : "are"} painted first, ${price(more)}`}
      {pictures > 0 && more > 0 && `, and ${more} more, ${price(more)}, if their clothes change`}
    </p>
  );
}
