/*
 * Draws furniture and fittings as SVG markup strings, sized largely as shares of the room's width
 * and height so that a piece grows with the picture. A piece takes the room and the x of its
 * middle and returns its shapes joined together. SVG paints in document order, so the order of
 * joining decides what covers what. Standing things are measured from `floor`, hanging ones from
 * the top edge at y = 0. Nothing is kept between calls; chance comes from the room's `dice`, and
 * some colours and glows depend on its `light`.
 */
import { darker, lighter, mix } from "./colours.ts";
import type { Setting } from "./places.ts";

/** Something that stands in a room, with its middle at `x`. */
export type Piece = (room: Room, x: number) => string;

/**
 * What a piece may read. The picture's width and height, the dice and the light come with Setting;
 * a piece can hand on a copy with another `floor` to stand something on a raised surface, as the
 * desk does.
 */
export interface Room extends Setting {
  /** Where the wall meets the floor. */
  floor: number;
  /**
   * Base colour that the column lightens and darkens for its shaft, shaded side and foot.
   */
  wall: string;
  /**
   * Base colour for wooden parts; pieces derive their edges, tops and shadows from it with
   * `lighter` and `darker`.
   */
  wood: string;
}

/**
 * Here x is the middle but y is the bottom edge, and y grows downwards: a box at y = 500 with
 * height 100 covers 400 to 500. Position and size are rounded to whole units separately; the
 * corner radius is passed through as given.
 */
function box(x: number, y: number, width: number, height: number, fill: string, round = 0): string {
  return `<rect x="${(x - width / 2).toFixed()}" y="${(y - height).toFixed()}" width="${width.toFixed()}" height="${height.toFixed()}" rx="${round}" fill="${fill}"/>`;
}

/**
 * The body reaches from 0.1 of the height below the floor line, which brings it forward into the
 * room, up to 0.15 above it. The slightly wider top ends at 0.165 above, the level on which the
 * stove's pot and the cupboards' tile lines rest.
 */
export function counter({ width, height, floor, wood }: Room, x: number): string {
  return (
    box(x, floor + height * 0.1, width * 0.5, height * 0.25, wood) +
    box(x, floor - height * 0.14, width * 0.53, height * 0.025, lighter(wood, 0.3))
  );
}
export function cupboards({ width, height, floor, wood, light }: Room, x: number): string {
  // Eighteen upright joints, centred by subtracting 8.5: the outermost lie at 0.238 of the width
  // on either side, just inside the tiled strip, which ends at 0.25.
  const tiles = Array.from(
    { length: 18 },
    (_, i) =>
      `M${(x + width * (i - 8.5) * 0.028).toFixed()} ${floor - height * 0.27}V${floor - height * 0.165}`,
  ).join("");
  // Both wall doors hang left of the middle, which leaves the wall on the right free.
  const doors = [-0.2, -0.12]
    .map((at) =>
      box(x + width * at, floor - height * 0.36, width * 0.074, height * 0.2, lighter(wood, 0.14), 3),
    )
    .join("");
  return `${box(x, floor - height * 0.16, width * 0.5, height * 0.11, mix("#e6e2d6", light.near, light.night ? 0.4 : 0.1))}<path d="${tiles}M${x - width * 0.25} ${floor - height * 0.215}H${x + width * 0.25}" stroke="${mix("#b4b2a6", light.near, 0.3)}" stroke-width="1.5"/>${doors}`;
}
export function stove({ width, height, floor }: Room, x: number): string {
  // Must equal the upper edge of the counter's top, or the pot would float or sink. The stove's
  // own front stops at 0.14, the underside of that top.
  const top = floor - height * 0.165;
  return `${box(x, floor + height * 0.1, width * 0.09, height * 0.24, "#3a3d42", 4)}${box(x, floor + height * 0.05, width * 0.07, height * 0.11, "#1d1f23", 4)}<path d="M${x - 22} ${top}Q${x - 26} ${top - 34} ${x} ${top - 36}Q${x + 26} ${top - 34} ${x + 22} ${top}ZM${x + 20} ${top - 14}L${x + 38} ${top - 28}" fill="#b2483c" stroke="#b2483c" stroke-width="6" stroke-linejoin="round"/><path d="M${x - 14} ${top - 36}Q${x} ${top - 58} ${x + 14} ${top - 36}" stroke="#2a2725" stroke-width="5" fill="none"/>`;
}
export function booth(room: Room, x: number): string {
  const { width, height, floor, light } = room;
  const red = mix("#a23b34", light.near, light.night ? 0.35 : 0.05);
  // The sign of `at` picks the side. Multiplying by 0.72 moves the seat inwards on both sides
  // alike: the back at 0.115 gets its seat at about 0.083.
  const bench = (at: number) =>
    box(x + width * at, floor + height * 0.12, width * 0.035, height * 0.34, red, 10) +
    box(x + width * at * 0.72, floor + height * 0.12, width * 0.05, height * 0.13, darker(red, 0.2), 8);
  // The table comes last because its top, reaching 0.1 of the width to each side, overlaps the
  // seats and has to cover them.
  return bench(-0.115) + bench(0.115) + table(room, x);
}
export function rug({ dice, width, height, floor, light }: Room, x: number): string {
  const colour = mix(
    dice.pick(["#8f4a3a", "#3f5f6a", "#b08a4a", "#5f4a6a"]),
    light.near,
    light.night ? 0.5 : 0.12,
  );
  // `share` shrinks both radii around one centre, so the ovals stay concentric. They must be
  // painted from large to small, or the full-size one would hide the others.
  const oval = (share: number, fill: string) =>
    `<ellipse cx="${x}" cy="${floor + height * 0.17}" rx="${width * 0.27 * share}" ry="${height * 0.062 * share}" fill="${fill}"/>`;
  return oval(1, darker(colour, 0.2)) + oval(0.92, colour) + oval(0.7, lighter(colour, 0.12));
}
export function table({ width, height, floor, wood }: Room, x: number): string {
  // Underside of the table top. The legs end at 0.05 of the height above the floor line, a little
  // higher than this, so the top hides their ends; the glass stands at exactly the top's upper
  // edge, 0.065.
  const y = floor - height * 0.04;
  return (
    box(x - width * 0.07, floor + height * 0.13, 10, height * 0.18, darker(wood, 0.3)) +
    box(x + width * 0.07, floor + height * 0.13, 10, height * 0.18, darker(wood, 0.3)) +
    box(x, y, width * 0.2, height * 0.025, lighter(wood, 0.15), 4) +
    box(x, y - height * 0.025, width * 0.014, height * 0.05, "#dfe5e2", 3)
  );
}
export function desk(room: Room, x: number): string {
  const { width, height, floor, wood } = room;
  return (
    box(x, floor + height * 0.13, width * 0.3, height * 0.2, wood) +
    box(x, floor - height * 0.07, width * 0.33, height * 0.025, lighter(wood, 0.25)) +
    monitor({ ...room, floor: floor - height * 0.09 }, x + width * 0.06)
  );
}
/**
 * Reads `floor` as whatever surface it stands on. The screen leaves an even rim of 0.012 of the
 * height above and below within the case, so the two boxes have to be resized together.
 */
export function monitor({ width, height, floor }: Room, x: number): string {
  return (
    box(x, floor, width * 0.012, height * 0.05, "#2a2d33") +
    box(x, floor - height * 0.04, width * 0.1, height * 0.13, "#22252c", 5) +
    box(x, floor - height * 0.052, width * 0.088, height * 0.106, "#7fc4c9")
  );
}
export function shelf({ dice, width, height, floor, wood }: Room, x: number): string {
  // Three rows of eight books, and two requests to the dice for each: height first, then colour.
  // The rows are built before the case but joined after it, since the case would otherwise cover
  // them. A book of 0.11 in the top row ends at 0.51, below the case's top at 0.54.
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
export function sofa({ dice, width, height, floor, light }: Room, x: number): string {
  const cloth = mix(
    dice.pick(["#8a3f3a", "#3f5f7a", "#6a7a4a", "#b5803f"]),
    light.near,
    light.night ? 0.35 : 0,
  );
  // Back, seat, then arms. The arms cover 0.14 to 0.19 of the width on each side and so hide the
  // ends of the back at 0.17 and of the seat at 0.15.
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
/**
 * The head is on the left. The blanket has the same upper edge as the mattress, 0.09 of the height
 * above the floor line, but hangs lower, and its right end meets the end of the frame at 0.18 of
 * the width.
 */
export function bed({ width, height, floor, wood }: Room, x: number): string {
  return (
    box(x - width * 0.17, floor + height * 0.08, width * 0.025, height * 0.3, wood, 4) +
    box(x, floor + height * 0.08, width * 0.36, height * 0.12, wood, 4) +
    box(x, floor - height * 0.01, width * 0.35, height * 0.08, "#e4e0d8", 12) +
    box(x + width * 0.06, floor + height * 0.02, width * 0.24, height * 0.11, "#7a8fa6", 10) +
    box(x - width * 0.12, floor - height * 0.07, width * 0.08, height * 0.05, "#f6f3ec", 10)
  );
}
/**
 * Hangs from the top edge and ignores the floor. The glow is looked up by id, so the finished
 * drawing must contain a paint called `glow`. By night its radius is 0.36 of the height at full
 * opacity, by day 0.2 at half.
 */
export function lamp({ height, light }: Room, x: number): string {
  const y = height * 0.2;
  return `<path d="M${x} 0V${y}" stroke="#1c1a18" stroke-width="3"/><circle cx="${x}" cy="${y}" r="${height * (light.night ? 0.36 : 0.2)}" fill="url(#glow)" opacity="${light.night ? 1 : 0.5}"/><path d="M${x - height * 0.05} ${y}L${x - height * 0.02} ${y - height * 0.045}H${x + height * 0.02}L${x + height * 0.05} ${y}Z" fill="#2d2a27"/><ellipse cx="${x}" cy="${y}" rx="${height * 0.03}" ry="${height * 0.012}" fill="#fff3cf"/>`;
}
/**
 * Needs the same `glow` paint as the hanging lamp, but shines equally by day and night. The shade
 * is painted last to cover the upper end of the pole.
 */
export function sidelamp({ height, floor }: Room, x: number): string {
  const y = floor - height * 0.24;
  return `<circle cx="${x}" cy="${y}" r="${height * 0.26}" fill="url(#glow)"/>${box(x, floor + height * 0.04, 8, height * 0.27, "#2d2a27")}<path d="M${x - height * 0.07} ${y + height * 0.03}L${x - height * 0.04} ${y - height * 0.06}H${x + height * 0.04}L${x + height * 0.07} ${y + height * 0.03}Z" fill="#ffe8b8"/>`;
}
/**
 * Hung at a fixed share of the picture's height, whatever the floor. The frame shows by 0.01 of
 * the height above and below the image; the dark strip fills the image's lowest third.
 */
export function picture({ dice, width, height }: Room, x: number): string {
  return (
    box(x, height * 0.36, width * 0.12, height * 0.17, "#2e2722") +
    box(x, height * 0.35, width * 0.108, height * 0.15, dice.pick(["#c98a5a", "#5a8aa0", "#8aa06a"])) +
    box(x, height * 0.35, width * 0.108, height * 0.05, "#3f4f4a")
  );
}
export function plant({ height, floor }: Room, x: number): string {
  // Each leaf is an upright ellipse turned about its own lowest point, 0.06 of the height above
  // the floor line. That is also the pot's rim, so the leaves fan out of the pot; moving one level
  // means moving the other.
  const leaves = [-50, -25, 0, 25, 50]
    .map(
      (turn) =>
        `<ellipse cx="${x}" cy="${floor - height * 0.16}" rx="${height * 0.02}" ry="${height * 0.1}" transform="rotate(${turn} ${x} ${floor - height * 0.06})"/>`,
    )
    .join("");
  return `<g fill="#4a7a4f">${leaves}</g>${box(x, floor + height * 0.03, height * 0.08, height * 0.09, "#b5653f", 4)}`;
}
export function fridge({ width, height, floor }: Room, x: number): string {
  return (
    box(x, floor + height * 0.04, width * 0.11, height * 0.48, "#d3dad8", 8) +
    box(x, floor - height * 0.28, width * 0.11, 3, "#8a9391") +
    box(x - width * 0.04, floor - height * 0.12, 5, height * 0.09, "#8a9391")
  );
}
/**
 * The seat's width follows the height, which keeps its proportions in a wide picture. It overlaps
 * the top of the leg, so no gap can open between them.
 */
export function stool({ height, floor, wood }: Room, x: number): string {
  return (
    box(x, floor + height * 0.16, 8, height * 0.2, "#1f1b19") +
    box(x, floor - height * 0.02, height * 0.11, height * 0.03, lighter(wood, 0.1), 8)
  );
}
export function chair({ height, floor }: Room, x: number): string {
  // One measure for the whole chair. The posts rise to 1.2 sizes above the floor line, and the
  // backrest, 0.5 high with its bottom at 0.7, ends exactly there.
  const size = height * 0.1;
  return `<path d="M${x - size / 2} ${floor + size * 1.2}V${floor - size * 1.2}M${x + size / 2} ${floor + size * 1.2}V${floor - size * 1.2}" stroke="#9aa0a4" stroke-width="5"/>${box(x, floor - size * 0.7, size, size * 0.5, "#b3b8bb", 4)}${box(x, floor + size * 0.2, size * 1.15, size * 0.18, "#b3b8bb", 4)}`;
}
export function bottles({ dice, width, height, floor, wood }: Room, x: number): string {
  const rows = [0.3, 0.46].map((row) => {
    // The line on which the bottles stand. The board's bottom is set lower by its own thickness,
    // 0.014 of the height, so that its upper edge falls on this line.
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
/**
 * With its bottom on the floor line and `floor` as its height, the shaft reaches exactly to y = 0.
 * The shaded strip stays within the right half of the shaft, and the foot covers the lower end of
 * both.
 */
export function column({ width, height, floor, wall }: Room, x: number): string {
  return (
    box(x, floor, width * 0.06, floor, lighter(wall, 0.2)) +
    box(x + width * 0.018, floor, width * 0.02, floor, darker(wall, 0.15)) +
    box(x, floor + height * 0.02, width * 0.08, height * 0.05, lighter(wall, 0.3))
  );
}
export function crate({ width, height, floor, wood }: Room, x: number): string {
  // Row 0 is the lower crate, in plain wood; row 1 is lighter and shifted right by 0.02 of the
  // width. The step of 0.17 exceeds the crate's height of 0.165, which leaves a thin gap between
  // them.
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
/**
 * Nine bars centred on x by subtracting 4, so the fifth stands at x itself and the outer ones 0.14
 * of the width away.
 */
export function bars({ width, height, floor }: Room, x: number): string {
  return Array.from({ length: 9 }, (_, i) =>
    box(x + (i - 4) * width * 0.035, floor + height * 0.04, 9, floor, "#23262a", 4),
  ).join("");
}

export function bath({ width, height, floor }: Room, x: number): string {
  // The outline is drawn from the left edge, not the middle. Its corners mirror each other as
  // shares of `wide`: 0.93 pairs with 0.07, 0.9 with 0.1 and 0.8 with 0.2. Change them in pairs to
  // keep the tub even.
  const [left, wide] = [x - width * 0.16, width * 0.32];
  return `<path d="M${left} ${floor - height * 0.07}H${left + wide}L${left + wide * 0.93} ${floor + height * 0.08}Q${left + wide * 0.9} ${floor + height * 0.12} ${left + wide * 0.8} ${floor + height * 0.12}H${left + wide * 0.2}Q${left + wide * 0.1} ${floor + height * 0.12} ${left + wide * 0.07} ${floor + height * 0.08}Z" fill="#e9ece9"/><rect x="${left - 8}" y="${floor - height * 0.085}" width="${wide + 16}" height="${height * 0.025}" rx="7" fill="#ffffff"/>`;
}
/**
 * The basin is measured from the floor but the mirror above it from the top edge, so the space
 * between them changes with the floor line.
 */
export function basin(room: Room, x: number): string {
  const { width, height, floor } = room;
  return `${box(x, floor - height * 0.06, width * 0.03, height * 0.2, "#d3d8d6")}${box(x, floor - height * 0.16, width * 0.13, height * 0.07, "#eef1ee", 14)}${box(x, height * 0.4, width * 0.13, height * 0.26, "#39424a", 10)}${box(x, height * 0.39, width * 0.118, height * 0.24, "#9fb6c0", 8)}<path d="M${x - width * 0.04} ${height * 0.34}L${x + width * 0.02} ${height * 0.18}" stroke="#ffffff" stroke-width="8" opacity=".35"/>`;
}
export function door({ width, height, floor, wood }: Room, x: number): string {
  const frame = box(x, floor, width * 0.13, height * 0.56, darker(wood, 0.35));
  const leaf = box(x, floor, width * 0.112, height * 0.54, lighter(wood, 0.06));
  // The panels cover 0.07 to 0.25 and 0.3 to 0.48 of the height; the knob at 0.26 sits near the
  // gap between them.
  const panels = [0.07, 0.3]
    .map((up) => box(x, floor - height * up, width * 0.078, height * 0.18, wood, 3))
    .join("");
  return `${frame}${leaf}${panels}<circle cx="${x + width * 0.042}" cy="${floor - height * 0.26}" r="5" fill="#d9b45a"/>`;
}
export function blackboard({ width, height }: Room, x: number): string {
  // Lines of writing share a left edge and get shorter downwards: 0.2, 0.16, then 0.12 of the
  // width. The uneven dashes break them into something like words.
  const lines = [0.24, 0.3, 0.36]
    .map((y, i) => `M${x - width * 0.13} ${height * y}h${width * (0.2 - i * 0.04)}`)
    .join("");
  return `${box(x, height * 0.46, width * 0.34, height * 0.3, "#7a5a3c")}${box(x, height * 0.45, width * 0.325, height * 0.28, "#2c4a40")}<path d="${lines}" stroke="#dfe8df" stroke-width="3" opacity=".55" stroke-dasharray="26 9 12 7"/>`;
}
/** Somebody sits in front of it and drives. */
export function dashboard({ width, height, light }: Room): string {
  // Takes no x because it spans the full width, and still fits Piece, as TypeScript accepts a
  // function with fewer parameters. The upper edge bends towards 0.6 of the height but reaches
  // only 0.66 in the middle, since a quadratic curve goes halfway to its control point.
  const dark = mix("#1d2026", light.near, 0.3);
  return `<path d="M0 ${height * 0.72}Q${width / 2} ${height * 0.6} ${width} ${height * 0.72}V${height}H0Z" fill="${dark}"/><path d="M0 ${height * 0.72}Q${width / 2} ${height * 0.6} ${width} ${height * 0.72}" stroke="${lighter(dark, 0.25)}" stroke-width="5" fill="none"/><rect x="${width * 0.44}" y="${height * 0.06}" width="${width * 0.12}" height="${height * 0.07}" rx="12" fill="${dark}"/><circle cx="${width * 0.27}" cy="${height * 0.92}" r="${height * 0.2}" fill="none" stroke="#0c0d10" stroke-width="20"/><rect x="${width * 0.52}" y="${height * 0.77}" width="${width * 0.1}" height="${height * 0.05}" rx="4" fill="#7fc4c9" opacity=".8"/>`;
}
/** The great lamp of a lighthouse. */
export function lens({ width, height, floor }: Room, x: number): string {
  const [wide, top, low] = [width * 0.13, height * 0.1, floor - height * 0.06];
  const ribs = Array.from({ length: 11 }, (_, i) => {
    const share = (i + 1) / 12;
    // Half the width of the drum at this rib. Halfway down the sine is 1 and the result is `wide`;
    // the drum's side curves, with control points at 1.15, also bulge to exactly 1.0 there.
    // Changing one without the other makes the ribs stick out or fall short.
    const half = wide * (0.55 + 0.45 * Math.sin(Math.PI * share));
    const y = top + share * (low - top);
    return `M${(x - half).toFixed()} ${y.toFixed()}Q${x} ${(y + height * 0.018).toFixed()} ${(x + half).toFixed()} ${y.toFixed()}`;
  }).join("");
  const drum = `M${x - wide * 0.55} ${top}C${x - wide * 1.15} ${top + height * 0.14} ${x - wide * 1.15} ${low - height * 0.14} ${x - wide * 0.55} ${low}H${x + wide * 0.55}C${x + wide * 1.15} ${low - height * 0.14} ${x + wide * 1.15} ${top + height * 0.14} ${x + wide * 0.55} ${top}Z`;
  return `<circle cx="${x}" cy="${(top + low) / 2}" r="${height * 0.62}" fill="url(#glow)"/><radialGradient id="lens"><stop stop-color="#fffbe6"/><stop offset=".45" stop-color="#ffdf8e"/><stop offset="1" stop-color="#b9742e"/></radialGradient>
    <path d="${drum}" fill="url(#lens)"/><path d="${ribs}" stroke="#a8662a" stroke-width="3" fill="none" opacity=".6"/><path d="M${x - wide * 0.6} ${top}H${x + wide * 0.6}M${x - wide * 0.6} ${low}H${x + wide * 0.6}" stroke="#2c2a2e" stroke-width="14"/>${box(x, floor + height * 0.08, wide * 0.9, height * 0.14, "#2c2a2e")}`;
}
