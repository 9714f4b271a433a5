import type { TakeRating } from "../../common/takes.ts";
import styles from "./rating.module.css";

/** What a director says of a take. */
export const ratingWords: Record<TakeRating, string> = {
  green: "Great",
  yellow: "Good",
  red: "Needs Work",
  unrated: "Not rated",
};

const shapes: Record<TakeRating, string> = {
  green: "M6 1a5 5 0 1 0 0 10A5 5 0 0 0 6 1",
  yellow: "M6 .9a5.1 5.1 0 1 0 0 10.2A5.1 5.1 0 0 0 6 .9m0 1.5a3.6 3.6 0 0 1 0 7.2",
  red: "m1.7 2.9 1.2-1.2L6 4.8l3.1-3.1 1.2 1.2L7.2 6l3.1 3.1-1.2 1.2L6 7.2l-3.1 3.1-1.2-1.2L4.8 6z",
  unrated: "M6 .9a5.1 5.1 0 1 0 0 10.2A5.1 5.1 0 0 0 6 .9m0 1.5a3.6 3.6 0 1 1 0 7.2 3.6 3.6 0 0 1 0-7.2",
};

export interface RatingProps {
  /** As it stands in the take's record: what is no rating counts as none. */
  rating: string | null | undefined;
  size?: number;
  /** Its word, or another one, stands beside it: then it says nothing itself. */
  worded?: boolean;
  /** Over a picture it needs an edge. */
  onPicture?: boolean;
}

/** A rating's sign: a disc, half a disc, a cross or a ring. Whoever can't tell its colour knows it by its shape, and
 *  whoever can't see it by its word. */
export function Rating({ rating, size = 12, worded = false, onPicture = false }: RatingProps) {
  const known = rating && rating in shapes ? (rating as TakeRating) : "unrated";
  const word = ratingWords[known];
  return (
    <span
      className={styles.rating}
      data-rating={known}
      data-on-picture={onPicture ? "" : undefined}
      {...(worded ? { "aria-hidden": true } : { role: "img", "aria-label": word, "data-tip": word })}
    >
      <svg width={size} height={size} viewBox="0 0 12 12" aria-hidden="true">
        <path d={shapes[known]} fill="currentColor" fillRule="evenodd" />
      </svg>
    </span>
  );
}
