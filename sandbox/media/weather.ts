import type { Dice } from "./dice.ts";

export type Weather = "rain" | "snow" | "fog";

/** A raincoat and a rainbow are no rain. */
const kinds: [RegExp, Weather][] = [
  [/\brain(?!coat|bow|-soaked)|storm|downpour|drizzle/i, "rain"],
  [/\bsnow|blizzard/i, "snow"],
  [/\bfog|\bmist/i, "fog"],
];

export function weatherIn(words: string): Weather | undefined {
  return kinds.find(([pattern]) => pattern.test(words))?.[1];
}

/** Drops or flakes for a picture of this size, and once more below it, so that they can fall for ever. */
export function falling(weather: "rain" | "snow", dice: Dice, width: number, height: number): string {
  const one = weather === "rain" ? drops(dice, width, height) : flakes(dice, width, height);
  return `${one}<g transform="translate(0 ${height})">${one}</g>`;
}

/** How far they fall from one picture of a film to the next, in parts of its height. */
export const fallEach = { rain: 0.29, snow: 0.011 };

function drops(dice: Dice, width: number, height: number): string {
  const near = (count: number, long: number, wide: number, opacity: number) => {
    const streaks = Array.from({ length: count }, () => {
      const [x, y, length] = [
        dice.between(0, width * 1.05),
        dice.between(0, height * (1 - long)),
        long * height,
      ];
      return `M${x.toFixed()} ${y.toFixed()}l${(-length / 6).toFixed(1)} ${length.toFixed(1)}`;
    });
    return `<path d="${streaks.join("")}" stroke="#dfe9f5" stroke-width="${(height * wide).toFixed(1)}" stroke-linecap="round" opacity="${opacity}"/>`;
  };
  return near(130, 0.045, 0.0014, 0.3) + near(34, 0.11, 0.0026, 0.26);
}

function flakes(dice: Dice, width: number, height: number): string {
  const some = Array.from({ length: 130 }, () => {
    const size = dice.between(0.0018, 0.006) * height;
    return `<circle cx="${dice.whole(0, width)}" cy="${dice.between(size, height - size).toFixed()}" r="${size.toFixed(1)}"/>`;
  });
  return `<g fill="#ffffff" opacity=".85">${some.join("")}</g>`;
}

export function fog(dice: Dice, width: number, height: number): string {
  const banks = [0.42, 0.56, 0.7, 0.84].map(
    (at) =>
      `<ellipse cx="${dice.whole(0, width)}" cy="${at * height}" rx="${width * 0.8}" ry="${height * 0.16}" fill="url(#fog)"/>`,
  );
  return `<radialGradient id="fog"><stop stop-color="#e6ecee" stop-opacity=".5"/><stop offset="1" stop-color="#e6ecee" stop-opacity="0"/></radialGradient>${banks.join("")}`;
}
