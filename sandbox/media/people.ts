import { chest, legs } from "./clothes.ts";
import { lit, mix } from "./colours.ts";
import { type Acting, face, type Pose } from "./face.ts";
import { hairBehind, hairFromBehind, hairInFront } from "./hair.ts";
import type { Look } from "./looks.ts";
import type { Shine } from "./places.ts";
import { profile } from "./profile.ts";
import { outline } from "./shading.ts";

export type { Acting, Pose } from "./face.ts";

/** Somebody as the light of a place shows them. */
export interface SeenLook extends Look {
  /** The colour of the light that comes from behind. */
  edge?: string;
  /** What eyes and teeth look like in this light. */
  white: string;
}

/** Head, shoulders and chest as SVG. The head's middle is at `x`, `y`, and the head is two `size` high. */
export function bust(
  look: SeenLook,
  x: number,
  y: number,
  size: number,
  pose: Pose,
  acting: Acting = {},
): string {
  const asked = pose.fromBehind ? 0 : (pose.turn ?? 0);
  const isProfile = Math.abs(asked) > 0.8;
  const turn = Math.max(-0.5, Math.min(0.5, asked));
  const lean = `rotate(${((acting.lean ?? 0) * (turn < 0 ? -2.6 : 2.6)).toFixed(2)} 0 1.1)`;
  const head = pose.fromBehind
    ? hairFromBehind(look)
    : isProfile
      ? profile(look, Math.sign(turn))
      : face(look, turn, pose, acting) + hairInFront(look, turn);
  const behind = `<g transform="${lean}">${pose.fromBehind || isProfile ? "" : hairBehind(look, turn)}</g>`;
  const whole = `${behind}${chest(look, turn, pose.fromBehind ?? false)}<g transform="${lean}">${head}</g>`;
  return placed([look.edge ? shining(whole, look.edge) : "", whole], x, y, size);
}

/** Its outline, a little nearer to the light, so that a line of it is seen at the edge. */
function shining(drawing: string, colour: string): string {
  return `<g transform="translate(-.026 -.018)">${outline(drawing, colour)}</g>`;
}

export function inLight(look: Look, { tint, edge }: Shine): SeenLook {
  return {
    ...look,
    skin: lit(look.skin, mix(tint, "#ffffff", 0.5)),
    hair: lit(look.hair, mix(tint, "#ffffff", 0.35)),
    clothes: lit(look.clothes, tint),
    white: lit("#efe8df", mix(tint, "#ffffff", 0.25)),
    edge,
  };
}

/** A whole person, standing on the ground at `y` and `height` tall. */
export function figure(
  look: SeenLook,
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
