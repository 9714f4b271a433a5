import { chest, legs } from "./clothes.ts";
import { lit, mix } from "./colours.ts";
import { type Acting, face, type Pose } from "./face.ts";
import { hairBehind, hairFromBehind, hairInFront } from "./hair.ts";
import type { Look } from "./looks.ts";

export type { Acting, Pose } from "./face.ts";

/** Head, shoulders and chest as SVG. The head's middle is at `x`, `y`, and the head is two `size` high. */
export function bust(
  look: Look,
  x: number,
  y: number,
  size: number,
  pose: Pose,
  acting: Acting = {},
): string {
  const turn = pose.fromBehind ? 0 : Math.max(-0.6, Math.min(0.6, pose.turn ?? 0));
  const lean = `rotate(${((acting.lean ?? 0) * (turn < 0 ? -2.6 : 2.6)).toFixed(2)} 0 1.1)`;
  const head = pose.fromBehind
    ? hairFromBehind(look)
    : face(look, turn, pose, acting) + hairInFront(look, turn);
  return placed(
    [
      `<g transform="${lean}">${pose.fromBehind ? "" : hairBehind(look, turn)}</g>`,
      chest(look, turn, pose.fromBehind ?? false),
      `<g transform="${lean}">${head}</g>`,
    ],
    x,
    y,
    size,
  );
}

/** The same person as this light shows them. */
export function inLight(look: Look, light: string): Look {
  return {
    ...look,
    skin: lit(look.skin, mix(light, "#ffffff", 0.25)),
    hair: lit(look.hair, light),
    clothes: lit(look.clothes, light),
  };
}

/** A whole person, standing on the ground at `y` and `height` tall. */
export function figure(
  look: Look,
  x: number,
  y: number,
  height: number,
  pose: Pose,
  acting: Acting = {},
): string {
  const unit = height / 13.2;
  return placed([legs(look), bust(look, 0, 0, 1, pose, acting)], x, y - 12 * unit, unit);
}

function placed(parts: string[], x: number, y: number, size: number): string {
  return `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) scale(${size.toFixed(2)})">${parts.join("")}</g>`;
}
