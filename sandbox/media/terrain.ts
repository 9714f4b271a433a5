import { mix } from "./colours.ts";
import type { Setting } from "./places.ts";

/** Light comes from the left, as people are drawn. */
export function sunIn({ width, light }: Setting, horizon: number) {
  return { x: width * 0.27, y: horizon * light.sun };
}

/** A line of hills or peaks from edge to edge, filled down to the bottom. */
export function ridge(
  { dice, width, height }: Setting,
  level: number,
  rise: number,
  peaks: number,
  colour: string,
  sharp = false,
): string {
  const steps = peaks * 2;
  const points = Array.from({ length: steps + 1 }, (_, i) => {
    const up = i % 2 === 1 ? dice.between(0.6, 1) : dice.between(0, 0.35);
    return [((i + dice.between(-0.25, 0.25)) / steps) * width, level - rise * up] as const;
  });
  let path = `M-20 ${height}L-20 ${level}`;
  points.forEach(([x, y], i) => {
    const before = points[i - 1] ?? [-20, level];
    const middle = (before[0] + x) / 2;
    path += sharp
      ? `L${x.toFixed()} ${y.toFixed()}`
      : `C${middle.toFixed()} ${before[1].toFixed()} ${middle.toFixed()} ${y.toFixed()} ${x.toFixed()} ${y.toFixed()}`;
  });
  return `<path d="${path}L${width + 20} ${level}L${width + 20} ${height}Z" fill="${colour}"/>`;
}

/** From far to near, colours gain depth. */
export const depth = ({ light }: Setting, share: number) => mix(light.far, light.near, share);

export function towers(
  { dice, width, height, light }: Setting,
  ground: number,
  tall: number,
  count: number,
  colour: string,
): string {
  const lit: string[] = [];
  const walls = Array.from({ length: count }, (_, i) => {
    const x = (i / count) * width;
    const wide = (width / count) * dice.between(0.8, 1.15);
    const top = ground - tall * dice.between(0.35, 1);
    const pane = Math.max(5, wide / 9);
    for (let row = top + pane * 1.5; row < ground - pane; row += pane * 2.2) {
      for (let at = x + pane; at < x + wide - pane * 1.4; at += pane * 1.9) {
        if (dice.chance(light.night ? 0.4 : 0.22))
          lit.push(
            `M${at.toFixed()} ${row.toFixed()}h${pane.toFixed(1)}v${(pane * 1.2).toFixed(1)}h-${pane.toFixed(1)}z`,
          );
      }
    }
    return `M${x.toFixed()} ${height}V${top.toFixed()}h${wide.toFixed()}V${height}z`;
  });
  return `<path d="${walls.join("")}" fill="${colour}"/><path d="${lit.join("")}" fill="${light.night ? "#ffd27a" : light.sky[1]}" opacity="${light.night ? 0.85 : 0.35}"/>`;
}
