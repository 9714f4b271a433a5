import { darker, lighter, mix } from "./colours.ts";
import type { Setting } from "./places.ts";

/** A street that runs away from the camera between two rows of houses. Sizes are in parts of the picture's height as
 *  they are one step away, and `z` is how many steps away something is. */
export function street(setting: Setting): string {
  const { dice, width, height, light } = setting;
  const horizon = height * 0.56;
  const middle = width * dice.between(0.46, 0.54);
  const at = (x: number, up: number, z: number) =>
    `${(middle + (x * height) / z).toFixed(1)} ${(horizon + ((eye - up) * height) / z).toFixed(1)}`;
  /** Upright and along the street. */
  const panel = (x: number, from: number, to: number, low: number, top: number) =>
    `M${at(x, low, from)}L${at(x, top, from)}L${at(x, top, to)}L${at(x, low, to)}Z`;
  const haze = (colour: string, z: number) => mix(colour, light.sky[1], Math.min(0.75, z / 30));
  const dim = light.night ? 0.62 : 0.2;

  const houses = [-1, 1].flatMap((side) => {
    const x = side * half;
    const ends = [22, 15, 11, 8.2, 6, 4.4, 3.2, 2.2];
    return ends.slice(1).map((from, i) => {
      const to = ends[i]!;
      const top = dice.between(3.3, 5);
      const colour = haze(mix(dice.pick(walls), light.near, dim), from);
      const panes = { lit: "", dark: "" };
      const columns = 3;
      for (let floor = 1; floor * storey + 1.1 < top; floor++) {
        for (let column = 0; column < columns; column++) {
          const [a, b] = [0.2, 0.72].map((share) => from + ((column + share) / columns) * (to - from));
          const pane = panel(x, a!, b!, floor * storey + 0.3, floor * storey + 1.15);
          panes[dice.chance(light.night ? 0.45 : 0.12) ? "lit" : "dark"] += pane;
        }
      }
      const inset = (share: number) => from + share * (to - from);
      const shop = panel(x, inset(0.1), inset(0.9), 0.12, 1.15);
      const awning = `M${at(x, 1.5, inset(0.06))}L${at(x, 1.5, inset(0.94))}L${at(x - side * 0.5, 1.2, inset(0.94))}L${at(x - side * 0.5, 1.2, inset(0.06))}Z`;
      const warm = light.night
        ? dice.pick(["#ffd07a", "#ffb86a", "#a8e0e8", "#ffe2a8"])
        : haze("#5d6a72", from);
      return `<path d="${panel(x, from, to, 0, top)}" fill="${colour}"/><path d="${panel(x, from, to, top, top + 0.08)}" fill="${lighter(colour, 0.14)}"/>
        <path d="${panes.dark}" fill="${haze(light.night ? "#141a2c" : mix(light.sky[0], "#2a3440", 0.45), from)}"/><path d="${panes.lit}" fill="${light.night ? "#ffcf82" : light.sky[1]}"/>
        <path d="${shop}" fill="${warm}"/><path d="${awning}" fill="${haze(mix(dice.pick(awnings), light.near, dim * 0.7), from)}"/>`;
    });
  });

  const burns = light.night || light.sun > 0.82;
  const lamps = [12, 7.4, 4.6].flatMap((z) =>
    [-1, 1].map((side) => {
      const [x, y] = at(side * kerb, 2.7, z)
        .split(" ")
        .map(Number) as [number, number];
      const size = height / z;
      const pole = `<path d="M${at(side * kerb, 0, z)}L${x} ${y}" stroke="${darker(light.near, 0.2)}" stroke-width="${size * 0.035}"/>`;
      const shine = `<circle cx="${x}" cy="${y}" r="${size * 0.9}" fill="url(#glow)"/><ellipse cx="${x - side * size * 0.3}" cy="${horizon + eye * size}" rx="${size * 0.9}" ry="${size * 0.13}" fill="url(#glow)" opacity=".7"/>`;
      return `${pole}${burns ? shine : ""}<circle cx="${x}" cy="${y}" r="${size * 0.06}" fill="${burns ? "#fff1c4" : "#e8e6de"}"/>`;
    }),
  );

  const asphalt = mix("#4a4a50", light.near, light.night ? 0.55 : 0.2);
  const ground = (x: number, colour: string) =>
    `<path d="M${at(-x, 0, 22)}L${at(x, 0, 22)}L${at(x, 0, 1)}L${at(-x, 0, 1)}Z" fill="${colour}"/>`;
  const marks = [9, 6, 4.2, 3, 2.1, 1.5]
    .map((z) => `M${at(-0.06, 0, z)}L${at(0.06, 0, z)}L${at(0.06, 0, z * 0.86)}L${at(-0.06, 0, z * 0.86)}Z`)
    .join("");
  // At the end of the street, the sky is brightest.
  const end = `<ellipse cx="${middle}" cy="${horizon}" rx="${height * 0.5}" ry="${height * 0.36}" fill="url(#glow)" opacity="${light.night ? 0.3 : 0.6}"/><rect x="${middle - height * 0.2}" y="${horizon - height * 0.09}" width="${height * 0.4}" height="${height * 0.14}" fill="${mix(light.far, light.sky[1], 0.45)}"/>`;
  return `${end}${ground(half + 0.02, lighter(asphalt, 0.16))}${ground(kerb - 0.2, asphalt)}<path d="${marks}" fill="#e2d6b0" opacity=".5"/>${houses.join("")}${lamps.join("")}`;
}

/** How high the camera stands, how far from the middle the houses and the street lamps do, and how high a floor is. */
const [eye, half, kerb, storey] = [0.6, 3, 2.2, 1.6];

const walls = ["#a86a52", "#b8a184", "#7d8894", "#94705c", "#c0a878", "#6f7f78", "#8c5a55"];
const awnings = ["#a83a34", "#2f6f73", "#d0a13a", "#3f5f8a", "#5a7a4a", "#d8d0c0"];
