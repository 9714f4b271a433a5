import { referenceViews } from "../../../common/cast.ts";
import { dollars, portraitsCost } from "../../../common/prices.ts";
import { useMarkup } from "../../stores/markup.ts";

/** What it costs to paint an actor, for the buttons that order it. */
export function usePortraitPrices() {
  const markup = useMarkup();
  const price = (pictures: number) => dollars(portraitsCost(pictures, markup));
  const views = referenceViews.length;
  return {
    one: price(1),
    /** All sides of a face that is there. */
    views: price(views),
    faceAndViews: price(1 + views),
    /** A real person's other shots after the portrait, and with it. */
    otherShots: price(3),
    allShots: price(4),
  };
}
