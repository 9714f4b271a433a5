import { mix } from "./colours.ts";
import { type Dice, diceOf } from "./dice.ts";
import { drawLandscape, landscapeAt } from "./landscapes.ts";
import { drawRoom, isInCar, roomAt } from "./rooms.ts";
import { fog, weatherIn } from "./weather.ts";

/** What a place is drawn with. */
export interface Setting {
  dice: Dice;
  width: number;
  height: number;
  light: Light;
}

export interface Light {
  /** At the top and at the horizon. */
  sky: [string, string];
  far: string;
  near: string;
  night: boolean;
  /** The sun or the moon, and how far down the sky it stands. */
  lamp: string;
  sun: number;
  /** Clouds hide it. */
  veiled?: boolean;
  /** How it colours people. */
  tint: string;
}

/** A place looks the same whenever it is drawn. */
export interface Place {
  words: string;
  seed: number;
}

/** The place that the words describe, as SVG that fills a frame of this size. */
export function drawPlace({ words, seed }: Place, width: number, height: number): string {
  const dice = diceOf(seed);
  const setting = { dice, width, height, light: lightOf(words, dice) };
  return isIndoors(words)
    ? drawRoom(words, setting)
    : drawLandscape(words, setting) + (weatherIn(words) === "fog" ? fog(dice, width, height) : "");
}

/** How the light of a place falls on people. */
export interface Shine {
  /** Colours all of them. */
  tint: string;
  /** Draws the edge of hair and shoulders, on the side where the light comes from. */
  edge: string;
}

/** Where it is dark outside, there are lamps inside. */
export function shineOf({ words, seed }: Place): Shine {
  const { tint, lamp, night } = lightOf(words, diceOf(seed));
  if (night && isIndoors(words)) return { tint: "#f0c596", edge: "#ffd596" };
  return { tint, edge: night ? "#9db8ef" : lamp };
}

/** There is no room for more than the upper half of somebody. */
export const isNarrow = ({ words }: Place) => isIndoors(words) && isInCar(words);

/** What falls from the sky, over the people too. */
export function fallingAt({ words }: Place): "rain" | "snow" | undefined {
  const weather = isIndoors(words) ? undefined : weatherIn(words);
  return weather === "fog" ? undefined : weather;
}

function isIndoors(words: string): boolean {
  const isInside = /\bINT\b/.test(words);
  // "INT./EXT. GARDEN" leaves it to the garden.
  if (isInside !== /\bEXT\b/.test(words)) return isInside;
  return (roomAt(words) ?? Number.POSITIVE_INFINITY) < (landscapeAt(words) ?? Number.POSITIVE_INFINITY);
}

const lights: [RegExp, Light][] = [
  [
    /night|midnight|moon|neon|late evening/i,
    {
      sky: ["#0a1130", "#2c4a78"],
      far: "#1e3157",
      near: "#080d1c",
      night: true,
      lamp: "#f4f1de",
      sun: 0.3,
      tint: "#a3aedb",
    },
  ],
  [
    /dusk|sunset|evening|golden hour|magic hour/i,
    {
      sky: ["#3a3266", "#f2914e"],
      far: "#84506b",
      near: "#241b33",
      night: false,
      lamp: "#ffd79a",
      sun: 0.84,
      tint: "#f3c4ae",
    },
  ],
  [
    /dawn|sunrise|morning/i,
    {
      sky: ["#6d86b3", "#f6cfb0"],
      far: "#a795ad",
      near: "#37405a",
      night: false,
      lamp: "#fff0d2",
      sun: 0.8,
      tint: "#fff0e2",
    },
  ],
  [
    /\brain(?!coat|bow)|\bfog|\bmist|overcast|storm|gr[ea]y sky|snow|winter/i,
    {
      sky: ["#6c7a86", "#c6cccb"],
      far: "#98a5ab",
      near: "#333d44",
      night: false,
      lamp: "#eef1ee",
      sun: 0.35,
      tint: "#dbe3e8",
    },
  ],
  [
    /\bday\b|noon|sun|bright|afternoon/i,
    {
      sky: ["#5b9bd0", "#e3eef0"],
      far: "#93b3bd",
      near: "#345149",
      night: false,
      lamp: "#fffbe8",
      sun: 0.22,
      tint: "#ffffff",
    },
  ],
];

/** No two places have quite the same light. */
function lightOf(words: string, dice: Dice): Light {
  const light = lights.find(([pattern]) => pattern.test(words))?.[1] ?? dice.pick(lights.slice(1))[1];
  const tint = dice.pick(["#c0563f", "#3f8fc0", "#5aa06a", "#8a5ac0", "#d0a040"]);
  const share = dice.between(0.04, 0.16);
  const own = {
    ...light,
    sky: [mix(light.sky[0], tint, share), mix(light.sky[1], tint, share / 2)] satisfies Light["sky"],
    far: mix(light.far, tint, share),
    near: mix(light.near, tint, share / 2),
  };
  return weatherIn(words) ? overcast(own) : own;
}

/** The sun or the moon is behind the clouds. */
function overcast(light: Light): Light {
  const grey = light.night ? "#232a3a" : "#8d959e";
  const dull = (colour: string) => mix(colour, grey, 0.5);
  return {
    ...light,
    sky: [dull(light.sky[0]), dull(light.sky[1])],
    far: dull(light.far),
    lamp: mix(light.lamp, dull(light.sky[1]), 0.6),
    veiled: true,
    tint: mix(light.tint, "#c9d2dc", 0.4),
  };
}
