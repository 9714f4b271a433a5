import type { LabelledPicture, ReferencePool } from "./reference-pool.ts";

/** What there is to film the segments of a scene from. */
export interface SceneFrames {
  openingFrame: string | null;
  /** Of the storyboard, by segment. */
  storyboard: (string | null)[];
  /** Each segment begins and ends exactly with its frames of the storyboard. */
  isExact: boolean;
  /** Null where the engine takes no pictures but first and last frames. */
  pool: ReferencePool | null;
}

/** The pictures that one segment is filmed from. */
export interface SegmentPictures {
  first: LabelledPicture | null;
  last: LabelledPicture | null;
  references: LabelledPicture[];
}

/** Chooses the pictures for the n-th segment, counted from 0. `lastFrame` is where the one before ended. */
export function segmentPictures(
  { openingFrame, storyboard, isExact, pool }: SceneFrames,
  n: number,
  lastFrame: string | null,
): SegmentPictures {
  const { cast = [], place = [], all = [] } = pool ?? {};
  const planned = picture(storyboard[n], "Storyboard key frame — compositional anchor for this segment.");
  const next = picture(storyboard[n + 1], "Storyboard end frame — conclude near this composition.");
  if (isExact && planned && next) return { first: planned, last: next, references: [] };

  const before =
    n === 0
      ? picture(openingFrame, "Opening frame — start near this composition.")
      : picture(lastFrame, "Last frame of previous clip — continue the scene seamlessly from this moment.");
  const first = before ?? planned;
  if (!first) return { first, last: null, references: all };
  const last = isExact ? null : next;
  if (n > 0) return { first, last, references: before ? [...cast, ...place] : [] };
  // A scene that has nothing but its opening frame begins exactly with that, and nothing has to be said about it.
  if (!planned) return { first: { ...first, label: "" }, last, references: [] };
  return { first, last, references: [...new Set([...all.slice(0, 1), ...place])] };
}

/** Tells the model what each picture is for, by the place at which it gets it. */
export function pictureNotes({ first, last, references }: SegmentPictures): string {
  return [first, last, ...references]
    .filter((picture) => picture !== null)
    .slice(0, mostPictures)
    .map(({ label }, i) => label && `\n@Image${i + 1} — ${label}`)
    .join("");
}

const mostPictures = 9;

function picture(file: string | null | undefined, label: string): LabelledPicture | null {
  return file ? { file, label } : null;
}
