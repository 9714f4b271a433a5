import { darker, lighter, mix } from "./colours.ts";
import { firstNamed } from "./first-named.ts";
import {
  bars,
  basin,
  bath,
  bed,
  blackboard,
  booth,
  bottles,
  chair,
  column,
  counter,
  crate,
  cupboards,
  dashboard,
  desk,
  door,
  fridge,
  lamp,
  lens,
  monitor,
  type Piece,
  picture,
  plant,
  type Room,
  rug,
  shelf,
  sidelamp,
  sofa,
  stool,
  stove,
  table,
} from "./furniture.ts";
import type { Setting } from "./places.ts";

interface Kind {
  words: RegExp;
  wall: string[];
  floor: string;
  /** What stands there, from left to right, each at its place across the room. */
  pieces: [Piece, number][];
  window?: "wide" | "tall" | "small" | "none" | "screen" | "windscreen";
}

const kinds: Kind[] = [
  {
    words: /kitchen/i,
    wall: ["#b9c7b3", "#d9c89c", "#a9bccb"],
    floor: "#9a7b5a",
    pieces: [
      [cupboards, 0.3],
      [counter, 0.3],
      [stove, 0.14],
      [fridge, 0.83],
      [table, 0.64],
      [lamp, 0.64],
    ],
    window: "small",
  },
  {
    words: /\b(bar|pub|tavern|saloon|nightclub|club)\b/i,
    wall: ["#4b2a2c", "#2f3a3f", "#473a2a"],
    floor: "#3a2a20",
    pieces: [
      [bottles, 0.5],
      [counter, 0.5],
      [stool, 0.28],
      [stool, 0.5],
      [stool, 0.72],
      [lamp, 0.3],
      [lamp, 0.7],
    ],
    window: "none",
  },
  {
    words: /\b(caf[eé]|diner|restaurant|coffee shop)(?!\p{L})/iu,
    wall: ["#c98a6a", "#7fa69a", "#d6c1a0"],
    floor: "#7b5a48",
    pieces: [
      [booth, 0.2],
      [booth, 0.5],
      [booth, 0.8],
      [lamp, 0.2],
      [lamp, 0.5],
      [lamp, 0.8],
      [plant, 0.97],
    ],
    window: "wide",
  },
  {
    words: /\b(classroom|school|lecture hall)\b/i,
    wall: ["#a3a68c", "#8f9ca3", "#b9a888"],
    floor: "#7d6248",
    pieces: [
      [blackboard, 0.68],
      [desk, 0.7],
      [chair, 0.3],
      [chair, 0.42],
    ],
  },
  {
    words: /\b(bathroom|washroom|restroom|toilet)\b/i,
    wall: ["#a9c4c4", "#c9d0c6", "#b9c3d6"],
    floor: "#8d9a9c",
    pieces: [
      [bath, 0.28],
      [basin, 0.7],
      [lamp, 0.7],
      [plant, 0.94],
    ],
    window: "small",
  },
  {
    words: /\b(hallway|corridor|lobby|staircase|stairwell)\b/i,
    wall: ["#a08f78", "#8496a0", "#9a8a94"],
    floor: "#6d5746",
    pieces: [
      [door, 0.16],
      [door, 0.5],
      [door, 0.84],
      [lamp, 0.33],
      [lamp, 0.67],
    ],
    window: "none",
  },
  {
    words: /\b(library|bookshop|bookstore|archive|shop|store|supermarket|pharmacy)\b/i,
    wall: ["#8a7256", "#7d8478"],
    floor: "#6b523c",
    pieces: [
      [shelf, 0.1],
      [shelf, 0.26],
      [shelf, 0.74],
      [shelf, 0.9],
      [desk, 0.5],
      [lamp, 0.5],
    ],
    window: "none",
  },
  {
    words: /\b(lighthouse|lamp ?room|lantern room)\b/i,
    wall: ["#3f4a57", "#4a4650"],
    floor: "#4a3a2e",
    pieces: [[lens, 0.5]],
    window: "wide",
  },
  {
    words: /\b(wheelhouse|INT\.? CAR|(in|inside) (the|a|his|her) car|taxi|truck)\b/i,
    wall: ["#24262c"],
    floor: "#1b1c20",
    pieces: [[dashboard, 0.5]],
    window: "windscreen",
  },
  {
    words: /\b(office|police station|precinct|interrogation room|newsroom)\b/i,
    wall: ["#8f9ca3", "#a39b86", "#6f8088"],
    floor: "#5c5a58",
    pieces: [
      [shelf, 0.13],
      [desk, 0.6],
      [lamp, 0.6],
      [plant, 0.92],
    ],
    window: "tall",
  },
  {
    words: /\b(bedroom|hotel|motel)\b/i,
    wall: ["#a58a9b", "#8aa0b0", "#c3a98f"],
    floor: "#8a6a52",
    pieces: [
      [rug, 0.55],
      [bed, 0.62],
      [sidelamp, 0.9],
      [picture, 0.78],
      [desk, 0.12],
    ],
    window: "tall",
  },
  {
    words: /\b(hospital|clinic|laboratory|lab|morgue)\b/i,
    wall: ["#b9d0d0", "#c9d6dc"],
    floor: "#8fa3a6",
    pieces: [
      [bed, 0.35],
      [monitor, 0.72],
      [lamp, 0.5],
    ],
    window: "wide",
  },
  {
    words: /\b(church|chapel|temple|cathedral|hall|palace|castle|theat(er|re)|museum|courtroom|court)\b/i,
    wall: ["#a4906f", "#7d7688", "#8a7a62"],
    floor: "#5e4e42",
    pieces: [
      [column, 0.1],
      [column, 0.32],
      [column, 0.68],
      [column, 0.9],
    ],
    window: "tall",
  },
  {
    words: /\b(spaceship|starship|cockpit|space station|control room|bunker)\b/i,
    wall: ["#39465a", "#4a4258", "#2f4a50"],
    floor: "#23293a",
    pieces: [
      [desk, 0.25],
      [desk, 0.75],
      [monitor, 0.12],
      [monitor, 0.88],
    ],
    window: "screen",
  },
  {
    words: /\b(warehouse|garage|basement|cellar|factory|workshop|attic|black[ -]box|rehearsal)\b/i,
    wall: ["#4d4d4f", "#5b5248", "#3a3f45"],
    floor: "#38342f",
    pieces: [
      [crate, 0.15],
      [crate, 0.86],
      [chair, 0.42],
      [chair, 0.6],
      [lamp, 0.5],
    ],
    window: "none",
  },
  {
    words: /\b(prison|cell|jail)\b/i,
    wall: ["#6e7470", "#757065"],
    floor: "#4b4a47",
    pieces: [
      [bed, 0.3],
      [bars, 0.75],
    ],
    window: "tall",
  },
  {
    words: /\b(train|carriage|compartment|subway|metro|tram|bus|airplane|plane|cabin)\b/i,
    wall: ["#5a6f63", "#7c4f46", "#4f6076"],
    floor: "#3d3632",
    pieces: [
      [booth, 0.22],
      [booth, 0.78],
    ],
    window: "wide",
  },
];

const anyRoom: Kind = {
  words:
    /\b(interior|inside|indoors|\w*room|apartment|house|home|corridor|hallway|parlou?r|lounge|sofa|couch|window|door)\b/i,
  wall: ["#b08a6e", "#7f9a94", "#9a8fa8", "#c2a778", "#8da3b8"],
  floor: "#7d5c46",
  pieces: [
    [shelf, 0.12],
    [rug, 0.55],
    [sofa, 0.55],
    [sidelamp, 0.86],
    [picture, 0.68],
    [plant, 0.96],
  ],
  window: "tall",
};

/** Nobody stands in a car. */
export const isInCar = (words: string) => firstNamed(words, kinds)?.kind.window === "windscreen";

/** Where the text names a room, if it does. */
export function roomAt(words: string): number | undefined {
  return firstNamed(words, [...kinds, anyRoom])?.at;
}

export function drawRoom(words: string, setting: Setting): string {
  const { dice, width, height, light } = setting;
  const kind = firstNamed(words, kinds)?.kind ?? anyRoom;
  const dim = light.night ? 0.5 : 0.12;
  // At night the lamps are on.
  const shade = light.night ? "#2c1c1a" : light.near;
  const wall = mix(dice.pick(kind.wall), shade, dim);
  const floorColour = mix(kind.floor, shade, dim);
  const floor = height * dice.between(0.68, 0.74);
  const room: Room = {
    ...setting,
    floor,
    wall,
    wood: mix(dice.pick(["#7a4f33", "#5a3a28", "#9a6b42"]), shade, dim * 0.8),
  };
  // The same room seen from the other side.
  const mirrored = dice.chance(0.5);
  const boards = Array.from(
    { length: 9 },
    (_, i) => `M${width * (0.5 + (i - 4) * 0.09)} ${floor}L${width * (0.5 + (i - 4) * 0.34)} ${height}`,
  ).join("");
  const pieces = kind.pieces.map(([draw, at]) => draw(room, width * at)).join("");
  const furnished = `${windows(room, kind.window ?? "tall")}
    <rect y="${floor}" width="${width}" height="${height - floor}" fill="${floorColour}"/><path d="${boards}" stroke="${darker(floorColour, 0.25)}" stroke-width="2"/>
    <rect y="${floor - height * 0.018}" width="${width}" height="${height * 0.018}" fill="${darker(wall, 0.4)}"/>${pieces}`;
  return `<linearGradient id="wall" x2="1" y2=".6"><stop stop-color="${lighter(wall, 0.14)}"/><stop offset="1" stop-color="${darker(wall, 0.3)}"/></linearGradient>
    <radialGradient id="glow"><stop stop-color="#ffe2a4" stop-opacity=".6"/><stop offset="1" stop-color="#ffe2a4" stop-opacity="0"/></radialGradient>
    <rect width="${width}" height="${height}" fill="url(#wall)"/>
    ${mirrored ? `<g transform="translate(${width}) scale(-1 1)">${furnished}</g>` : furnished}
    ${light.night ? mood("#ffc47a", 0.16, 0.66) : mood("#ffffff", 0.1, 0.3)}<rect width="${width}" height="${height}" fill="url(#mood)"/>`;
}

/** Light gathers in the middle, and the corners are dark. */
function mood(colour: string, bright: number, dark: number): string {
  return `<radialGradient id="mood" cx=".5" cy=".42" r=".72"><stop offset=".12" stop-color="${colour}" stop-opacity="${bright}"/><stop offset=".42" stop-color="#1a0f18" stop-opacity="${dark * 0.12}"/><stop offset="1" stop-color="#0a0816" stop-opacity="${dark}"/></radialGradient>`;
}

/** What is outside shines in. */
function windows(room: Room, kind: NonNullable<Kind["window"]>): string {
  if (kind === "none") return "";
  const { width, height, light, wall } = room;
  const frame = kind === "screen" ? "#151a26" : lighter(wall, 0.35);
  const sky = kind === "screen" ? ["#070a1c", "#26406e"] : light.sky;
  const panes = openings[kind].map(([left, top, wide, tall]) => {
    const [x, y, w, h] = [width * left, height * top, width * wide, height * tall];
    return `<path d="M${x} ${y + h}L${x + w} ${y + h}L${x + w * 1.5} ${height}L${x + w * 0.3} ${height}Z" fill="${light.lamp}" opacity="${light.night ? 0.05 : 0.16}"/>
        <rect x="${x}" y="${y}" width="${w}" height="${h}" fill="url(#out)"/>${kind === "screen" ? "" : outside(room, x, y, w, h)}<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="none" stroke="${frame}" stroke-width="${height * 0.012}"/>
        ${kind === "windscreen" ? "" : `<path d="M${x + w / 2} ${y}V${y + h}M${x} ${y + h * 0.45}H${x + w}" stroke="${frame}" stroke-width="${height * 0.007}"/>`}${kind === "tall" ? curtain(x, y, w, h, lighter(wall, 0.2)) : ""}`;
  });
  return `<linearGradient id="out" x2="0" y2="1"><stop stop-color="${sky[0]}"/><stop offset="1" stop-color="${sky[1]}"/></linearGradient>${panes.join("")}`;
}

/** Left, top, width and height in parts of the picture. */
const openings: Record<Exclude<NonNullable<Kind["window"]>, "none">, [number, number, number, number][]> = {
  tall: [
    [0.27, 0.12, 0.12, 0.42],
    [0.42, 0.12, 0.12, 0.42],
  ],
  small: [[0.3, 0.11, 0.2, 0.28]],
  wide: [[0.14, 0.12, 0.72, 0.34]],
  screen: [[0.2, 0.08, 0.6, 0.42]],
  windscreen: [[0.04, 0.04, 0.92, 0.66]],
};

/** Houses across the street; at night only their lights. */
function outside({ dice, light }: Room, x: number, y: number, wide: number, tall: number): string {
  if (light.night) {
    const lights = Array.from({ length: Math.ceil(wide / 24) }, () => {
      const colour = dice.pick(["#ffcf82", "#ffb05e", "#8fc7ff", "#ff7a6a", "#ffe9b8"]);
      return `<circle cx="${(x + wide * dice.between(0.05, 0.95)).toFixed()}" cy="${(y + tall * dice.between(0.35, 0.92)).toFixed()}" r="${(tall * dice.between(0.012, 0.035)).toFixed(1)}" fill="${colour}" opacity="${dice.between(0.4, 0.95).toFixed(2)}"/>`;
    });
    return lights.join("");
  }
  const steps = Array.from({ length: 6 }, (_, i) => {
    const top = y + tall * dice.between(0.5, 0.78);
    return `L${(x + (i / 6) * wide).toFixed()} ${top.toFixed()}H${(x + ((i + 1) / 6) * wide).toFixed()}`;
  });
  return `<path d="M${x} ${y + tall}${steps.join("")}V${y + tall}Z" fill="${mix(light.far, light.sky[1], 0.35)}"/>`;
}

function curtain(x: number, y: number, width: number, height: number, colour: string): string {
  const half = (at: number, way: number) =>
    `<path d="M${at} ${y - 12}H${at + way * width * 0.3}Q${at + way * width * 0.3} ${y + height * 0.6} ${at + way * width * 0.06} ${y + height * 1.08}H${at - way * width * 0.12}V${y - 12}Z" fill="${colour}"/><path d="M${at + way * width * 0.08} ${y}Q${at + way * width * 0.12} ${y + height * 0.6} ${at} ${y + height * 1.06}" stroke="${darker(colour, 0.2)}" stroke-width="3" fill="none"/>`;
  return half(x, 1) + half(x + width, -1);
}
