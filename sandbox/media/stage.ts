import type { Dice } from "./dice.ts";
import type { Look } from "./looks.ts";
import type { Pose } from "./people.ts";

/** How near the camera is. "place" shows nobody. */
export type Framing = "eyes" | "face" | "chest" | "waist" | "full" | "wide" | "place";

/** Where somebody stands in the picture, in parts of its height. */
export interface Standing {
  look: Look;
  /** The middle of the head. */
  x: number;
  y: number;
  /** Half a head. */
  size: number;
  pose: Pose;
  /** Seen from head to toe. */
  whole: boolean;
}

/** From the top of the picture to the middle of the head, and half a head, for a picture as high as 1. */
const setUps: Record<Exclude<Framing, "place">, { y: number; size: number }> = {
  eyes: { y: 0.47, size: 0.44 },
  face: { y: 0.47, size: 0.285 },
  chest: { y: 0.42, size: 0.185 },
  waist: { y: 0.36, size: 0.128 },
  full: { y: 0.15, size: 0.067 },
  wide: { y: 0.385, size: 0.0455 },
};

/** Puts people side by side and lets two of them look at each other. Who is alone looks at somebody who stands on the
 *  side `towards`, and leaves room there. */
export function standings(
  people: Look[],
  framing: Framing,
  wide: number,
  { pose = {}, towards = 0 }: { pose?: Pose; towards?: number },
  dice: Dice,
): Standing[] {
  if (framing === "place") return [];
  const shown = people.slice(0, framing === "eyes" || framing === "face" ? 2 : 5);
  const { y, size: wanted } = setUps[framing];
  const whole = framing === "full" || framing === "wide";
  const alone = shown.length === 1;
  const step = Math.min(wanted * (whole ? 5.2 : 3.7), (wide * 0.92) / shown.length);
  const size = Math.min(wanted, alone ? wide / 3.1 : step / (whole ? 3.4 : 2.7));
  const middle = alone && wide > 1.1 ? 0.5 - towards * (whole ? 0.16 : 0.1) : 0.5;
  return shown.map((look, i) => {
    const place = i - (shown.length - 1) / 2;
    const turn = alone ? towards * 0.42 : -Math.sign(place) * 0.44;
    return {
      look,
      x: wide * middle + place * step,
      // Nobody is exactly as tall as the next.
      y: y + (wanted - size) * (whole ? 6 : 0.9) + (alone ? 0 : dice.between(-0.12, 0.12) * size),
      size,
      pose: { turn, gaze: alone && towards === 0 ? 0 : undefined, ...pose },
      whole,
    };
  });
}
