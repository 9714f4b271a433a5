import { referenceViews } from "../../../common/cast.ts";
import { dollars, portraitsCost } from "../../../common/prices.ts";
import { useMarkup } from "../../stores/markup.ts";

/** What it costs to paint an actor, for the buttons that order it. */
export function usePortraitPrices() {
  const markup = useMarkup();
  const price = (pictures: number) => dollars(portraitsCost(pictures, markup));
  return {
    one: price(1),
    /** Undefined for none. */
    some: (pictures: number) => (pictures > 0 ? price(pictures) : undefined),
    faceAndViews: price(1 + referenceViews.length),
    /** A real person's other shots after the portrait, and with it. */
    otherShots: price(3),
    allShots: price(4),
  };
}
