import { darker, lighter, mix } from "./colours.ts";
import { firstNamed } from "./first-named.ts";
import type { Setting } from "./places.ts";

type Piece = (room: Room, x: number) => string;

interface Room extends Setting {
  /** Where the wall meets the floor. */
  floor: number;
  wall: string;
  wood: string;
}

interface Kind {
  words: RegExp;
  wall: string[];
  floor: string;
  /** What stands there, from left to right, each at its place across the room. */
  pieces: [Piece, number][];
  window?: "wide" | "tall" | "small" | "none" | "screen";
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
    words: /\b(caf[eé]|diner|restaurant|coffee shop)\b/i,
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
    words: /\b(office|police station|precinct|interrogation room|newsroom|classroom|school)\b/i,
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
    words: /\b(church|chapel|temple|cathedral|hall|palace|castle|theat(er|re)|museum|library)\b/i,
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
    words:
      /\b(train|carriage|compartment|bus|INT\.? CAR|(in|inside) (the|a|his|her) car|taxi|airplane|cabin)\b/i,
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
        <path d="M${x + w / 2} ${y}V${y + h}M${x} ${y + h * 0.45}H${x + w}" stroke="${frame}" stroke-width="${height * 0.007}"/>${kind === "tall" ? curtain(x, y, w, h, lighter(wall, 0.2)) : ""}`;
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

function box(x: number, y: number, width: number, height: number, fill: string, round = 0): string {
  return `<rect x="${(x - width / 2).toFixed()}" y="${(y - height).toFixed()}" width="${width.toFixed()}" height="${height.toFixed()}" rx="${round}" fill="${fill}"/>`;
}

function counter({ width, height, floor, wood }: Room, x: number): string {
  return (
    box(x, floor + height * 0.1, width * 0.5, height * 0.25, wood) +
    box(x, floor - height * 0.14, width * 0.53, height * 0.025, lighter(wood, 0.3))
  );
}
function cupboards({ width, height, floor, wood, light }: Room, x: number): string {
  const tiles = Array.from(
    { length: 18 },
    (_, i) =>
      `M${(x + width * (i - 8.5) * 0.028).toFixed()} ${floor - height * 0.27}V${floor - height * 0.165}`,
  ).join("");
  const doors = [-0.2, -0.12]
    .map((at) =>
      box(x + width * at, floor - height * 0.36, width * 0.074, height * 0.2, lighter(wood, 0.14), 3),
    )
    .join("");
  return `${box(x, floor - height * 0.16, width * 0.5, height * 0.11, mix("#e6e2d6", light.near, light.night ? 0.4 : 0.1))}<path d="${tiles}M${x - width * 0.25} ${floor - height * 0.215}H${x + width * 0.25}" stroke="${mix("#b4b2a6", light.near, 0.3)}" stroke-width="1.5"/>${doors}`;
}
function stove({ width, height, floor }: Room, x: number): string {
  const top = floor - height * 0.165;
  return `${box(x, floor + height * 0.1, width * 0.09, height * 0.24, "#3a3d42", 4)}${box(x, floor + height * 0.05, width * 0.07, height * 0.11, "#1d1f23", 4)}<path d="M${x - 22} ${top}Q${x - 26} ${top - 34} ${x} ${top - 36}Q${x + 26} ${top - 34} ${x + 22} ${top}ZM${x + 20} ${top - 14}L${x + 38} ${top - 28}" fill="#b2483c" stroke="#b2483c" stroke-width="6" stroke-linejoin="round"/><path d="M${x - 14} ${top - 36}Q${x} ${top - 58} ${x + 14} ${top - 36}" stroke="#2a2725" stroke-width="5" fill="none"/>`;
}
function booth(room: Room, x: number): string {
  const { width, height, floor, light } = room;
  const red = mix("#a23b34", light.near, light.night ? 0.35 : 0.05);
  const bench = (at: number) =>
    box(x + width * at, floor + height * 0.12, width * 0.035, height * 0.34, red, 10) +
    box(x + width * at * 0.72, floor + height * 0.12, width * 0.05, height * 0.13, darker(red, 0.2), 8);
  return bench(-0.115) + bench(0.115) + table(room, x);
}
function rug({ dice, width, height, floor, light }: Room, x: number): string {
  const colour = mix(
    dice.pick(["#8f4a3a", "#3f5f6a", "#b08a4a", "#5f4a6a"]),
    light.near,
    light.night ? 0.5 : 0.12,
  );
  const oval = (share: number, fill: string) =>
    `<ellipse cx="${x}" cy="${floor + height * 0.17}" rx="${width * 0.27 * share}" ry="${height * 0.062 * share}" fill="${fill}"/>`;
  return oval(1, darker(colour, 0.2)) + oval(0.92, colour) + oval(0.7, lighter(colour, 0.12));
}
function table({ width, height, floor, wood }: Room, x: number): string {
  const y = floor - height * 0.04;
  return (
    box(x - width * 0.07, floor + height * 0.13, 10, height * 0.18, darker(wood, 0.3)) +
    box(x + width * 0.07, floor + height * 0.13, 10, height * 0.18, darker(wood, 0.3)) +
    box(x, y, width * 0.2, height * 0.025, lighter(wood, 0.15), 4) +
    box(x, y - height * 0.025, width * 0.014, height * 0.05, "#dfe5e2", 3)
  );
}
function desk(room: Room, x: number): string {
  const { width, height, floor, wood } = room;
  return (
    box(x, floor + height * 0.13, width * 0.3, height * 0.2, wood) +
    box(x, floor - height * 0.07, width * 0.33, height * 0.025, lighter(wood, 0.25)) +
    monitor({ ...room, floor: floor - height * 0.09 }, x + width * 0.06)
  );
}
function monitor({ width, height, floor }: Room, x: number): string {
  return (
    box(x, floor, width * 0.012, height * 0.05, "#2a2d33") +
    box(x, floor - height * 0.04, width * 0.1, height * 0.13, "#22252c", 5) +
    box(x, floor - height * 0.052, width * 0.088, height * 0.106, "#7fc4c9")
  );
}
function shelf({ dice, width, height, floor, wood }: Room, x: number): string {
  const books = [0.08, 0.24, 0.4].flatMap((row) =>
    Array.from({ length: 8 }, (_, i) =>
      box(
        x + width * (i - 3.5) * 0.0155,
        floor - height * row,
        width * 0.012,
        height * dice.between(0.07, 0.11),
        dice.pick(["#a8483c", "#3c6a8a", "#c79a48", "#55785a", "#d8cdb8", "#6a4a7a"]),
      ),
    ),
  );
  return (
    box(x, floor, width * 0.15, height * 0.54, darker(wood, 0.35)) +
    [0.05, 0.21, 0.37]
      .map((row) => box(x, floor - height * row, width * 0.15, height * 0.014, wood))
      .join("") +
    books.join("")
  );
}
function sofa({ dice, width, height, floor, light }: Room, x: number): string {
  const cloth = mix(
    dice.pick(["#8a3f3a", "#3f5f7a", "#6a7a4a", "#b5803f"]),
    light.near,
    light.night ? 0.35 : 0,
  );
  return (
    box(x, floor + height * 0.03, width * 0.34, height * 0.2, darker(cloth, 0.15), 18) +
    box(x, floor + height * 0.09, width * 0.3, height * 0.13, lighter(cloth, 0.08), 12) +
    [-1, 1]
      .map((side) =>
        box(x + side * width * 0.165, floor + height * 0.09, width * 0.05, height * 0.19, cloth, 14),
      )
      .join("")
  );
}
function bed({ width, height, floor, wood }: Room, x: number): string {
  return (
    box(x - width * 0.17, floor + height * 0.08, width * 0.025, height * 0.3, wood, 4) +
    box(x, floor + height * 0.08, width * 0.36, height * 0.12, wood, 4) +
    box(x, floor - height * 0.01, width * 0.35, height * 0.08, "#e4e0d8", 12) +
    box(x + width * 0.06, floor + height * 0.02, width * 0.24, height * 0.11, "#7a8fa6", 10) +
    box(x - width * 0.12, floor - height * 0.07, width * 0.08, height * 0.05, "#f6f3ec", 10)
  );
}
function lamp({ height, light }: Room, x: number): string {
  const y = height * 0.2;
  return `<path d="M${x} 0V${y}" stroke="#1c1a18" stroke-width="3"/><circle cx="${x}" cy="${y}" r="${height * (light.night ? 0.36 : 0.2)}" fill="url(#glow)" opacity="${light.night ? 1 : 0.5}"/><path d="M${x - height * 0.05} ${y}L${x - height * 0.02} ${y - height * 0.045}H${x + height * 0.02}L${x + height * 0.05} ${y}Z" fill="#2d2a27"/><ellipse cx="${x}" cy="${y}" rx="${height * 0.03}" ry="${height * 0.012}" fill="#fff3cf"/>`;
}
function sidelamp({ height, floor }: Room, x: number): string {
  const y = floor - height * 0.24;
  return `<circle cx="${x}" cy="${y}" r="${height * 0.26}" fill="url(#glow)"/>${box(x, floor + height * 0.04, 8, height * 0.27, "#2d2a27")}<path d="M${x - height * 0.07} ${y + height * 0.03}L${x - height * 0.04} ${y - height * 0.06}H${x + height * 0.04}L${x + height * 0.07} ${y + height * 0.03}Z" fill="#ffe8b8"/>`;
}
function picture({ dice, width, height }: Room, x: number): string {
  return (
    box(x, height * 0.36, width * 0.12, height * 0.17, "#2e2722") +
    box(x, height * 0.35, width * 0.108, height * 0.15, dice.pick(["#c98a5a", "#5a8aa0", "#8aa06a"])) +
    box(x, height * 0.35, width * 0.108, height * 0.05, "#3f4f4a")
  );
}
function plant({ height, floor }: Room, x: number): string {
  const leaves = [-50, -25, 0, 25, 50]
    .map(
      (turn) =>
        `<ellipse cx="${x}" cy="${floor - height * 0.16}" rx="${height * 0.02}" ry="${height * 0.1}" transform="rotate(${turn} ${x} ${floor - height * 0.06})"/>`,
    )
    .join("");
  return `<g fill="#4a7a4f">${leaves}</g>${box(x, floor + height * 0.03, height * 0.08, height * 0.09, "#b5653f", 4)}`;
}
function fridge({ width, height, floor }: Room, x: number): string {
  return (
    box(x, floor + height * 0.04, width * 0.11, height * 0.48, "#d3dad8", 8) +
    box(x, floor - height * 0.28, width * 0.11, 3, "#8a9391") +
    box(x - width * 0.04, floor - height * 0.12, 5, height * 0.09, "#8a9391")
  );
}
function stool({ height, floor, wood }: Room, x: number): string {
  return (
    box(x, floor + height * 0.16, 8, height * 0.2, "#1f1b19") +
    box(x, floor - height * 0.02, height * 0.11, height * 0.03, lighter(wood, 0.1), 8)
  );
}
function chair({ height, floor }: Room, x: number): string {
  const size = height * 0.1;
  return `<path d="M${x - size / 2} ${floor + size * 1.2}V${floor - size * 1.2}M${x + size / 2} ${floor + size * 1.2}V${floor - size * 1.2}" stroke="#9aa0a4" stroke-width="5"/>${box(x, floor - size * 0.7, size, size * 0.5, "#b3b8bb", 4)}${box(x, floor + size * 0.2, size * 1.15, size * 0.18, "#b3b8bb", 4)}`;
}
function bottles({ dice, width, height, floor, wood }: Room, x: number): string {
  const rows = [0.3, 0.46].map((row) => {
    const level = floor - height * row;
    const glass = Array.from({ length: 16 }, (_, i) =>
      box(
        x + width * (i - 7.5) * 0.035,
        level,
        width * 0.014,
        height * dice.between(0.06, 0.1),
        dice.pick(["#7fae7a", "#c98a3a", "#a8483c", "#8ab5c0", "#d9c27a"]),
        3,
      ),
    ).join("");
    return box(x, level + height * 0.014, width * 0.62, height * 0.014, wood) + glass;
  });
  return rows.join("");
}
function column({ width, height, floor, wall }: Room, x: number): string {
  return (
    box(x, floor, width * 0.06, floor, lighter(wall, 0.2)) +
    box(x + width * 0.018, floor, width * 0.02, floor, darker(wall, 0.15)) +
    box(x, floor + height * 0.02, width * 0.08, height * 0.05, lighter(wall, 0.3))
  );
}
function crate({ width, height, floor, wood }: Room, x: number): string {
  return [0, 1]
    .map(
      (row) =>
        box(
          x + row * width * 0.02,
          floor + height * 0.1 - row * height * 0.17,
          width * 0.13,
          height * 0.165,
          row ? lighter(wood, 0.12) : wood,
        ) +
        box(
          x + row * width * 0.02,
          floor + height * 0.025 - row * height * 0.17,
          width * 0.13,
          height * 0.016,
          darker(wood, 0.35),
        ),
    )
    .join("");
}
function bars({ width, height, floor }: Room, x: number): string {
  return Array.from({ length: 9 }, (_, i) =>
    box(x + (i - 4) * width * 0.035, floor + height * 0.04, 9, floor, "#23262a", 4),
  ).join("");
}
