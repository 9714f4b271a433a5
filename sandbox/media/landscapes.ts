import { darker, lighter, mix } from "./colours.ts";
import { harbour, platform, rooftop, surface, waterIn } from "./firm-ground.ts";
import { firstNamed } from "./first-named.ts";
import type { Setting } from "./places.ts";
import { roomAt } from "./rooms.ts";
import { street } from "./street.ts";
import { depth, ridge, sunIn, towers } from "./terrain.ts";

type View = (setting: Setting, horizon: number) => string;

/** A place in the open. Words that name no place the sandbox knows get one by chance. */
export function drawLandscape(words: string, setting: Setting): string {
  const horizon = setting.height * setting.dice.between(0.55, 0.66);
  // In front of a house, a school, a shop…
  const unnamed = roomAt(words) === undefined ? [hills, town, street] : [town, street];
  const view = firstNamed(words, views)?.kind.view ?? setting.dice.pick(unnamed);
  return sky(setting, horizon) + view(setting, horizon);
}

/** Where the text names a place in the open, if it does. */
export function landscapeAt(words: string): number | undefined {
  return firstNamed(words, views)?.at;
}

const views: { words: RegExp; view: View }[] = [
  { words: /\b((outer|deep|in) space|planet|orbit|galaxy|asteroid)\b/i, view: planet },
  { words: /\b(harbou?r|pier|quay|docks?|ferry|marina|breakwater)\b/i, view: harbour },
  { words: /\blighthouse\b/i, view: (setting, horizon) => sea(setting, horizon, true) },
  { words: /\b(platform|railway|train station)\b/i, view: platform },
  { words: /\b(rooftops?|roof|terrace|balcony)\b/i, view: rooftop },
  {
    words: /\b(sea|ocean|beach|shore|coast|pier|docks?|island|boat|lake|river)\b/i,
    view: sea,
  },
  { words: /\b(forest|woods|jungle|trees?|swamp)\b/i, view: woods },
  { words: /\b(desert|dunes?|canyon|mesa|wasteland)\b/i, view: desert },
  { words: /\b(mountains?|summit|cliffs?|alps|glacier|valley)\b/i, view: mountains },
  { words: /\b(road|highway|motorway|parking lot|gas station|petrol station)\b/i, view: road },
  { words: /\b(city|skyline|downtown|skyscrapers?|bridge)\b/i, view: skyline },
  { words: /\b(street|alley|market)\b/i, view: street },
  { words: /\b(town|village|neighbou?rhood|suburb|porch)\b/i, view: town },
  {
    words: /\b((?<!depth of )fields?|farm|meadow|countryside|garden|park|hills?|cemetery|graveyard)\b/i,
    view: hills,
  },
];

function sky(setting: Setting, horizon: number): string {
  const { dice, width, height, light } = setting;
  const { x, y } = sunIn(setting, horizon);
  const size = height * (light.night ? 0.04 : 0.052);
  const stars =
    light.night && !light.veiled
      ? Array.from(
          { length: 70 },
          () =>
            `<circle cx="${dice.whole(0, width)}" cy="${dice.whole(0, horizon)}" r="${dice.between(0.5, 1.8).toFixed(1)}"/>`,
        ).join("")
      : "";
  const clouds = Array.from({ length: dice.whole(1, 4) }, () => {
    const [cx, cy, long] = [
      dice.between(0, width),
      horizon * dice.between(0.1, 0.75),
      width * dice.between(0.08, 0.2),
    ];
    return `<ellipse cx="${cx}" cy="${cy}" rx="${long}" ry="${long * 0.09}"/><ellipse cx="${cx + long * 0.3}" cy="${cy - long * 0.06}" rx="${long * 0.5}" ry="${long * 0.1}"/>`;
  }).join("");
  return `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${light.sky[0]}"/><stop offset="1" stop-color="${light.sky[1]}"/></linearGradient>
    <radialGradient id="glow"><stop stop-color="${light.veiled ? "#ffdf9f" : light.lamp}" stop-opacity=".75"/><stop offset="1" stop-color="${light.veiled ? "#ffdf9f" : light.lamp}" stop-opacity="0"/></radialGradient>
    <rect width="${width}" height="${height}" fill="url(#sky)"/><g fill="#ffffff" opacity=".85">${stars}</g>
    ${light.veiled ? "" : `<circle cx="${x}" cy="${y}" r="${size * 5}" fill="url(#glow)"/><circle cx="${x}" cy="${y}" r="${size}" fill="${light.lamp}"/>`}
    <g fill="${lighter(light.sky[1], 0.45)}" opacity="${light.night ? 0.1 : 0.5}">${clouds}</g>`;
}

function mountains(setting: Setting, horizon: number): string {
  const rise = setting.height * 0.34;
  return (
    ridge(setting, horizon, rise, 4, depth(setting, 0), true) +
    ridge(setting, horizon + 30, rise * 0.7, 5, depth(setting, 0.35), true) +
    ridge(setting, horizon + rise * 0.35, rise * 0.35, 4, depth(setting, 0.7)) +
    pines(setting, horizon + rise * 0.55, 9, rise * 0.4, depth(setting, 1)) +
    ridge(setting, horizon + rise * 0.62, rise * 0.16, 3, depth(setting, 0.9))
  );
}

function hills(setting: Setting, horizon: number): string {
  const { dice, width, height, light } = setting;
  const rise = height * 0.14;
  const green = mix(light.near, "#5d7d45", light.night ? 0.15 : 0.55);
  const x = width * dice.between(0.2, 0.8);
  const tree = Array.from({ length: 5 }, () => {
    const at = width * dice.between(0, 1);
    const tall = height * dice.between(0.06, 0.13);
    return `<rect x="${at - 3}" y="${horizon + 40 - tall}" width="6" height="${tall}" fill="${light.near}"/><circle cx="${at}" cy="${horizon + 40 - tall}" r="${tall * 0.5}" fill="${darker(green, 0.25)}"/>`;
  }).join("");
  return (
    ridge(setting, horizon, rise, 3, depth(setting, 0.1)) +
    ridge(setting, horizon + rise * 0.4, rise * 0.8, 3, mix(green, light.far, 0.45)) +
    house(setting, x, horizon + rise * 0.5, height * 0.11) +
    ridge(setting, horizon + rise * 0.9, rise * 0.6, 2, green) +
    tree +
    ridge(setting, horizon + rise * 1.9, rise * 0.6, 3, darker(green, 0.35))
  );
}

function house({ dice, light }: Setting, x: number, ground: number, size: number): string {
  const wall = mix(
    dice.pick(["#c9b8a0", "#a8574a", "#d8d3c6", "#7f8f9c", "#c69a5b"]),
    light.near,
    light.night ? 0.7 : 0.25,
  );
  const window = light.night ? "#ffd98a" : mix(light.sky[0], "#1c2430", 0.4);
  return `<rect x="${x - size}" y="${ground - size}" width="${size * 2}" height="${size * 1.2}" fill="${wall}"/>
    <path d="M${x - size * 1.15} ${ground - size}L${x} ${ground - size * 1.8}L${x + size * 1.15} ${ground - size}Z" fill="${darker(wall, 0.5)}"/>
    <g fill="${window}"><rect x="${x - size * 0.7}" y="${ground - size * 0.72}" width="${size * 0.4}" height="${size * 0.4}"/><rect x="${x + size * 0.3}" y="${ground - size * 0.72}" width="${size * 0.4}" height="${size * 0.4}"/></g>
    <rect x="${x - size * 0.17}" y="${ground - size * 0.62}" width="${size * 0.34}" height="${size * 0.7}" fill="${darker(wall, 0.6)}"/>`;
}

function pines(
  { dice, width }: Setting,
  ground: number,
  count: number,
  tall: number,
  colour: string,
): string {
  const trees = Array.from({ length: count }, (_, i) => {
    const x = ((i + dice.between(0.1, 0.9)) / count) * width;
    const size = tall * dice.between(0.7, 1.25);
    const tier = (from: number, half: number) =>
      `L${(x + half * size).toFixed()} ${(ground - from * size).toFixed()}L${(x + half * 0.45 * size).toFixed()} ${(ground - from * size).toFixed()}`;
    const back = (from: number, half: number) =>
      `L${(x - half * 0.45 * size).toFixed()} ${(ground - from * size).toFixed()}L${(x - half * size).toFixed()} ${(ground - from * size).toFixed()}`;
    return `M${x.toFixed()} ${(ground - size).toFixed()}${tier(0.66, 0.14)}${tier(0.36, 0.2)}${tier(0.08, 0.26)}L${(x + 4).toFixed()} ${ground + 90}L${(x - 4).toFixed()} ${ground + 90}${back(0.08, 0.26).replace(/^(L[^L]+)(L[^L]+)$/, "$1$2")}${back(0.36, 0.2)}${back(0.66, 0.14)}Z`;
  });
  return `<path d="${trees.join("")}" fill="${colour}"/>`;
}

function woods(setting: Setting, horizon: number): string {
  const { height } = setting;
  return (
    pines(setting, horizon + 10, 22, height * 0.3, depth(setting, 0.15)) +
    ridge(setting, horizon + 20, height * 0.03, 3, depth(setting, 0.3)) +
    pines(setting, horizon + height * 0.1, 13, height * 0.45, depth(setting, 0.5)) +
    ridge(setting, horizon + height * 0.12, height * 0.04, 2, depth(setting, 0.6)) +
    pines(setting, horizon + height * 0.24, 5, height * 0.85, depth(setting, 0.92)) +
    ridge(setting, horizon + height * 0.26, height * 0.05, 3, depth(setting, 1))
  );
}

function sea(setting: Setting, horizon: number, hasTower = setting.dice.chance(0.6)): string {
  const { dice, width, height, light } = setting;
  const water = waterIn(setting);
  const waves = Array.from({ length: 46 }, () => {
    const near = dice.between(0, 1) ** 1.5;
    const long = width * (0.02 + near * 0.12);
    return `<rect x="${(dice.between(-0.05, 1) * width).toFixed()}" y="${(horizon + 4 + near * (height - horizon)).toFixed()}" width="${long.toFixed()}" height="${(1 + near * 4).toFixed(1)}" rx="2"/>`;
  }).join("");
  const x = width * dice.pick([0.16, 0.82]);
  const tall = height * 0.3;
  const tower = `<path d="M${x - 60} ${horizon + 8}C${x - 30} ${horizon - 24} ${x + 40} ${horizon - 20} ${x + 80} ${horizon + 8}Z" fill="${light.near}"/>
    <path d="M${x - tall * 0.07} ${horizon - 10}L${x - tall * 0.045} ${horizon - tall}L${x + tall * 0.045} ${horizon - tall}L${x + tall * 0.07} ${horizon - 10}Z" fill="${lighter(light.far, 0.5)}"/>
    <rect x="${x - tall * 0.06}" y="${horizon - tall * 0.62}" width="${tall * 0.12}" height="${tall * 0.16}" fill="#b2483c"/>
    <rect x="${x - tall * 0.055}" y="${horizon - tall * 1.1}" width="${tall * 0.11}" height="${tall * 0.11}" fill="${light.night ? "#ffe9a8" : light.near}"/>`;
  const shore = ridge(
    setting,
    height * 0.87,
    height * 0.03,
    2,
    mix("#b89a70", light.near, light.night ? 0.8 : 0.35),
  );
  const boatAt = width * dice.between(0.35, 0.65);
  const boat = `<path d="M${boatAt - 46} ${horizon + 26}L${boatAt + 50} ${horizon + 26}L${boatAt + 34} ${horizon + 44}L${boatAt - 34} ${horizon + 44}Z" fill="${light.near}"/><path d="M${boatAt} ${horizon + 22}L${boatAt} ${horizon - 50}L${boatAt + 38} ${horizon + 18}Z" fill="${lighter(light.sky[1], 0.5)}"/>`;
  return `${ridge(setting, horizon, height * 0.05, 3, depth(setting, 0.1))}${surface(setting, horizon, water)}<g fill="${light.sky[1]}" opacity=".4">${waves}</g>${hasTower ? tower : ""}${boat}${shore}`;
}

function desert(setting: Setting, horizon: number): string {
  const { dice, width, height, light } = setting;
  const sand = mix("#d69a5c", light.near, light.night ? 0.7 : 0.12);
  const rocks = Array.from({ length: 3 }, () => {
    const [x, wide, tall] = [
      dice.between(0, 1) * width,
      width * dice.between(0.06, 0.14),
      height * dice.between(0.12, 0.26),
    ];
    return `<path d="M${x - wide} ${horizon + 20}L${x - wide * 0.72} ${horizon - tall}L${x + wide * 0.66} ${horizon - tall}L${x + wide} ${horizon + 20}Z" fill="${mix(light.far, "#a4553a", 0.5)}"/>`;
  }).join("");
  return (
    rocks +
    ridge(setting, horizon + 20, height * 0.06, 2, lighter(sand, 0.12)) +
    ridge(setting, horizon + height * 0.12, height * 0.08, 2, sand) +
    ridge(setting, horizon + height * 0.28, height * 0.1, 2, darker(sand, 0.22))
  );
}

function skyline(setting: Setting, horizon: number): string {
  const { height } = setting;
  return (
    towers(setting, horizon + 10, height * 0.42, 16, depth(setting, 0.05)) +
    towers(setting, horizon + height * 0.12, height * 0.44, 11, depth(setting, 0.45)) +
    towers(setting, height * 1.02, height * 0.36, 7, depth(setting, 0.95))
  );
}

function town(setting: Setting, horizon: number): string {
  const { dice, width, height, light } = setting;
  const ground = height * 0.78;
  const houses = Array.from({ length: 6 }, (_, i) =>
    house(setting, ((i + 0.5) / 6) * width, ground, (width / 12) * dice.between(0.95, 1.25)),
  ).join("");
  const stones = mix(light.near, "#70685f", light.night ? 0.2 : 0.5);
  const lamps = [0.12, 0.88]
    .map((at) => {
      const x = at * width;
      const top = height * 0.42;
      return `<circle cx="${x}" cy="${top}" r="${height * 0.24}" fill="url(#glow)" opacity="${light.night ? 0.9 : 0.25}"/><rect x="${x - 4}" y="${top}" width="8" height="${height * 0.5}" fill="${light.near}"/><circle cx="${x}" cy="${top}" r="${height * 0.022}" fill="#fff1c4"/>`;
    })
    .join("");
  return `${towers(setting, horizon, height * 0.2, 12, depth(setting, 0.1))}${houses}<rect y="${ground}" width="${width}" height="${height - ground}" fill="${stones}"/><path d="M${width * 0.42} ${ground}L${width * 0.1} ${height}L${width * 0.9} ${height}L${width * 0.58} ${ground}Z" fill="${darker(stones, 0.3)}"/>${lamps}`;
}

function road(setting: Setting, horizon: number): string {
  const { width, height, light } = setting;
  const middle = width / 2;
  const marks = [0.06, 0.2, 0.42, 0.75]
    .map((near) => {
      const y = horizon + near * (height - horizon);
      const size = near * 26 + 2;
      return `<path d="M${middle - size / 3} ${y}L${middle + size / 3} ${y}L${middle + size / 2} ${y + size * 2.4}L${middle - size / 2} ${y + size * 2.4}Z"/>`;
    })
    .join("");
  const poles = [0.08, 0.2, 0.45, 0.95]
    .map((near) => {
      const x = middle + near * width * 0.52;
      const y = horizon + near * (height - horizon) * 0.7;
      const tall = height * (0.06 + near * 0.6);
      return `<path d="M${x} ${y}V${y - tall}M${x - tall * 0.16} ${y - tall * 0.85}H${x + tall * 0.16}" stroke="${light.near}" stroke-width="${2 + near * 8}"/>`;
    })
    .join("");
  const land = mix(light.near, "#8a7a4a", light.night ? 0.1 : 0.45);
  return `${ridge(setting, horizon, height * 0.14, 3, depth(setting, 0.1))}<rect y="${horizon}" width="${width}" height="${height}" fill="${land}"/><path d="M${middle - 8} ${horizon}L${-width * 0.1} ${height}L${width * 1.1} ${height}L${middle + 8} ${horizon}Z" fill="#34363d"/><g fill="#e9d9a0">${marks}</g>${poles}`;
}

function planet(setting: Setting): string {
  const { dice, width, height } = setting;
  const colour = dice.pick(["#c4694a", "#4a86c4", "#8a6ac0", "#5fa38a"]);
  const [x, y, size] = [width * dice.between(0.25, 0.75), height * 0.45, height * dice.between(0.22, 0.34)];
  const stars = Array.from(
    { length: 160 },
    () =>
      `<circle cx="${dice.whole(0, width)}" cy="${dice.whole(0, height)}" r="${dice.between(0.4, 2).toFixed(1)}"/>`,
  ).join("");
  return `<rect width="${width}" height="${height}" fill="#070914"/><g fill="#ffffff" opacity=".8">${stars}</g>
    <radialGradient id="planet" cx=".32" cy=".3"><stop stop-color="${lighter(colour, 0.5)}"/><stop offset=".6" stop-color="${colour}"/><stop offset="1" stop-color="#0b0d18"/></radialGradient>
    <circle cx="${x}" cy="${y}" r="${size}" fill="url(#planet)"/>
    <ellipse cx="${x}" cy="${y}" rx="${size * 1.7}" ry="${size * 0.3}" fill="none" stroke="${lighter(colour, 0.6)}" stroke-width="${size * 0.07}" opacity=".6" transform="rotate(-14 ${x} ${y})"/>
    ${ridge(setting, height * 0.92, height * 0.12, 5, "#1a1c2b", true)}`;
}
