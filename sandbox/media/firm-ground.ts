/*
 * Paints places with firm ground in front, a harbour, a railway platform and a rooftop, as strings
 * of SVG. Each starts with what is far away, sets its own things before it and lays the strip of
 * ground over their feet, so the order in the final string is the order of depth. Size, light and
 * dice come from the setting; most places are shares of the width or height. The lights use a
 * gradient `glow` that is named here by id alone, so the picture around them has to hold it.
 */
import { darker, lighter, mix } from "./colours.ts";
import type { Setting } from "./places.ts";
import { depth, ridge, sunIn, towers } from "./terrain.ts";

/** Stone, wood or concrete in front, on which people stand. */
function ground({ width, height, light }: Setting, top: number, colour: string): string {
  // More of the near colour goes in at night, so the ground sinks into the dark with the rest.
  const shade = mix(colour, light.near, light.night ? 0.62 : 0.34);
  return `<rect y="${top}" width="${width}" height="${height - top}" fill="${shade}"/><rect y="${top}" width="${width}" height="${height * 0.009}" fill="${lighter(shade, 0.3)}"/><rect y="${top + height * 0.009}" width="${width}" height="${height * 0.018}" fill="${darker(shade, 0.35)}"/>`;
}

export const waterIn = ({ light }: Setting) => mix(light.sky[0], "#17485c", 0.5);

/** Water with the way of the light on it. */
export function surface(setting: Setting, horizon: number, water: string): string {
  const { dice, width, height, light } = setting;
  const { x } = sunIn(setting, horizon);
  const glitter = Array.from({ length: 34 }, (_, i) => {
    // The power crowds the streaks towards the horizon, as distance does: the middle one, at 17 of
    // 34, lies a third of the way down instead of half. The same number makes nearer streaks
    // longer, thicker and more widely strewn.
    const near = (i / 34) ** 1.6;
    const long = width * (0.012 + near * 0.05) * dice.between(0.5, 1.4);
    // Half the length is taken off because a rectangle is placed by its left edge; the streaks
    // thus stay centred under the light.
    const at = x + width * dice.between(-0.5, 0.5) * (0.03 + near * 0.09) - long / 2;
    return `<rect x="${at.toFixed()}" y="${(horizon + 3 + near * (height - horizon)).toFixed()}" width="${long.toFixed()}" height="${(1.2 + near * 4).toFixed(1)}" rx="2"/>`;
  }).join("");
  // The gradient has a fixed id, so one picture should hold one such surface; a second with
  // another colour would compete for the same name.
  return `<linearGradient id="water" x2="0" y2="1"><stop stop-color="${mix(water, light.sky[1], 0.42)}"/><stop offset=".35" stop-color="${water}"/><stop offset="1" stop-color="${darker(water, 0.35)}"/></linearGradient><rect y="${horizon}" width="${width}" height="${height - horizon}" fill="url(#water)"/><g fill="${light.lamp}" opacity="${light.night ? 0.5 : 0.7}">${glitter}</g>`;
}

export function harbour(setting: Setting, horizon: number): string {
  const { dice, width, height, light } = setting;
  // A little below the horizon, so that the lighthouse and the pier stand in the water and not on
  // its far edge.
  const level = horizon + height * 0.012;
  // Another quay each time: who has a picture painted again gets to see another one.
  const berth = dice.pick([
    { ferry: 0.75, boats: [0.4, 0.52], tower: 0.1, lamp: 0.955, bollards: [0.19, 0.84] },
    { ferry: 0.6, boats: [0.3, 0.87], tower: 0.93, lamp: 0.06, bollards: [0.3, 0.72] },
    { ferry: 0.82, boats: [0.06, 0.5, 0.6], tower: 0.4, lamp: 0.2, bollards: [0.08, 0.5, 0.92] },
    { ferry: 0.44, boats: [0.7, 0.8, 0.92], tower: 0.14, lamp: 0.78, bollards: [0.24, 0.6] },
  ]);
  const boats = berth.boats.map((at) => {
    const x = width * (at + dice.between(-0.02, 0.02));
    const size = height * dice.between(0.07, 0.1);
    // This is the height of the waterline, from which mast and hull are measured. It stays between
    // 7 and 13 per cent of the picture below the horizon, well above the quay at 86.
    const y = horizon + height * dice.between(0.07, 0.13);
    const hull = mix(
      dice.pick(["#7d2f2a", "#274763", "#e2dccb", "#3d5a45"]),
      light.near,
      light.night ? 0.6 : 0.3,
    );
    const rope = `stroke="${light.near}" stroke-width="2.2" fill="none"`;
    // Mast and ropes come first so that the hull covers their foot. The pale dark strip at the end
    // is the boat's shadow on the water.
    return `<path d="M${x} ${y}V${y - size * 2.6}M${x} ${y - size * 2.5}L${x + size * 1.15} ${y - size * 0.2}M${x} ${y - size * 2.5}L${x - size} ${y - size * 0.2}M${x} ${y - size * 0.7}H${x + size * 0.9}" ${rope}/><path d="M${x - size * 1.2} ${y - size * 0.32}Q${x} ${y - size * 0.1} ${x + size * 1.3} ${y - size * 0.42}L${x + size} ${y + size * 0.2}H${x - size * 0.9}Z" fill="${hull}"/><rect x="${x - size * 0.5}" y="${y - size * 0.62}" width="${size * 0.7}" height="${size * 0.4}" rx="3" fill="${lighter(hull, 0.25)}"/><rect x="${x - size}" y="${y + size * 0.2}" width="${size * 2}" height="${size * 0.3}" fill="${darker(hull, 0.5)}" opacity=".3"/>`;
  });
  const pier = `<path d="M${width * 0.36} ${level + height * 0.02}H${width * 1.02}V${level - height * 0.004}H${width * 0.36}Z" fill="${depth(setting, 0.8)}"/>`;
  const stone = mix("#857c72", light.near, 0.2);
  // Its foot at 0.868 reaches just past the edge of the quay at 0.86, so it stands on the stone.
  // Widths are fixed pixels while heights follow the picture.
  const bollard = (x: number) =>
    `<path d="M${x - 15} ${height * 0.868}L${x - 12} ${height * 0.815}H${x - 19}Q${x - 19} ${height * 0.795} ${x} ${height * 0.794}Q${x + 19} ${height * 0.795} ${x + 19} ${height * 0.815}H${x + 12}L${x + 15} ${height * 0.868}Z" fill="${darker(light.near, 0.2)}"/><path d="M${x - 14} ${height * 0.803}Q${x - 8} ${height * 0.797} ${x} ${height * 0.797}" stroke="${light.lamp}" stroke-width="2" fill="none" opacity=".6"/>`;
  // The order counts twice here: it decides what covers what, and `surface` and `ferry` throw the
  // dice while the string is filled from left to right. Swapping them would change the glitter and
  // the reflections as well as the layers.
  return `${ridge(setting, horizon, height * 0.06, 3, depth(setting, 0.1))}${surface(setting, horizon, waterIn(setting))}${lighthouse(setting, width * berth.tower, level)}${pier}${ferry(setting, width * berth.ferry, horizon + height * 0.075)}${boats.join("")}${ground(setting, height * 0.86, stone)}${berth.bollards.map((at) => bollard(width * at)).join("")}${lantern(setting, width * berth.lamp, height * 0.87)}`;
}

/** Two decks of lit windows, and their light on the water. */
function ferry({ dice, height, light }: Setting, x: number, y: number): string {
  // The ship is built in this unit, so it grows as a whole; just a few line widths and the lamp on
  // the mast are fixed.
  const unit = height * 0.05;
  // The ferry lights up earlier than the street lamp, which waits for a sun above 0.82: at 0.75
  // the windows glow and the lamp is still dark.
  const lit = light.night || light.sun > 0.7 || light.veiled;
  const [hull, wall] = [
    mix("#2a3140", light.near, 0.4),
    mix("#e4dfd2", light.near, light.night ? 0.66 : 0.34),
  ];
  const glass = lit ? "#ffd98c" : mix(light.sky[0], "#1c2430", 0.5);
  // `low` is the floor of the deck above `y`, and `left` and `right` are its ends beside `x`, all
  // in units. The windows are as many as fit at a spacing of 0.62: the deck from -4.6 to 4.6 gets
  // 14.
  const deck = (low: number, left: number, right: number) =>
    `<rect x="${x + left * unit}" y="${y - (low + 1) * unit}" width="${(right - left) * unit}" height="${unit}" fill="${wall}"/><rect x="${x + (left - 0.15) * unit}" y="${y - (low + 1.12) * unit}" width="${(right - left + 0.3) * unit}" height="${unit * 0.14}" fill="${lighter(wall, 0.25)}"/>${Array.from({ length: Math.floor((right - left - 0.4) / 0.62) }, (_, i) => `<rect x="${x + (left + 0.3 + i * 0.62) * unit}" y="${y - (low + 0.76) * unit}" width="${unit * 0.4}" height="${unit * 0.44}" fill="${glass}"/>`).join("")}`;
  // Unlit, the ferry throws no dice at all, so whatever draws after it gets other numbers than by
  // lamplight.
  const shine = Array.from({ length: lit ? 46 : 0 }, () => {
    // 0 is close to the hull and 1 farthest from it; towards 1 a streak lies lower, gets thicker
    // and fades from 0.75 to 0.25.
    const near = dice.between(0, 1);
    const long = unit * dice.between(0.4, 1.5);
    return `<rect x="${(x + dice.between(-4.6, 4.6) * unit).toFixed()}" y="${(y + (0.25 + near * 4.4) * unit).toFixed()}" width="${long.toFixed()}" height="${(1.5 + near * 3).toFixed(1)}" rx="1.5" opacity="${(0.75 - near * 0.5).toFixed(2)}"/>`;
  }).join("");
  // The decks go from the top one down, and the hull follows them, so each lower part covers the
  // foot of the one above. The light on the water has to come after the hull, because its upper
  // streaks touch it.
  return `${lit ? `<ellipse cx="${x}" cy="${y - unit * 2}" rx="${unit * 8}" ry="${unit * 4}" fill="url(#glow)" opacity=".35"/>` : ""}
    <path d="M${x - unit * 1.1} ${y - unit * 3.3}V${y - unit * 5}H${x + unit * 0.1}L${x + unit * 0.2} ${y - unit * 3.3}Z" fill="${hull}"/><path d="M${x - unit * 1.1} ${y - unit * 4.5}H${x + unit * 0.12}" stroke="#b2483c" stroke-width="${unit * 0.34}"/>
    <path d="M${x + unit * 2.9} ${y - unit * 4}V${y - unit * 6}" stroke="${hull}" stroke-width="3"/><circle cx="${x + unit * 2.9}" cy="${y - unit * 6}" r="4" fill="#fff3cf"/>
    ${deck(3, 1.7, 3.9)}${deck(2.1, -3.2, 4)}${deck(1, -4.6, 4.6)}
    <path d="M${x - unit * 5.6} ${y - unit * 1.15}H${x + unit * 5.9}L${x + unit * 5} ${y + unit * 0.3}H${x - unit * 5.1}Z" fill="${hull}"/><path d="M${x - unit * 5.6} ${y - unit * 1.05}H${x + unit * 5.9}" stroke="${lighter(hull, 0.35)}" stroke-width="3"/><g fill="#ffcf82">${shine}</g>`;
}

function lighthouse({ height, light }: Setting, x: number, level: number): string {
  const tall = height * 0.33;
  const wall = mix("#f1ebdf", light.near, light.night ? 0.45 : 0.18);
  const red = mix("#b2483c", light.near, light.night ? 0.4 : 0.15);
  // Half the width of the tower at a share of its height: 0.072 of the height at the foot, 0.044
  // at the top.
  const half = (at: number) => tall * (0.072 - 0.028 * at);
  // Takes its corners from `half`, so the red bands narrow together with the wall; a change of the
  // taper needs no change here.
  const band = (from: number, to: number) =>
    `<path d="M${x - half(from)} ${level - tall * from}L${x - half(to)} ${level - tall * to}H${x + half(to)}L${x + half(from)} ${level - tall * from}Z" fill="${red}"/>`;
  // The rock lies behind the tower, and the glow lies over the wall but under the gallery, lamp
  // and roof, which stay sharp against it.
  return `<path d="M${x - tall * 0.5} ${level}Q${x - tall * 0.2} ${level - tall * 0.11} ${x} ${level - tall * 0.1}Q${x + tall * 0.3} ${level - tall * 0.09} ${x + tall * 0.6} ${level}Z" fill="${light.near}"/>
    <path d="M${x - half(0)} ${level - tall * 0.04}L${x - half(1)} ${level - tall}H${x + half(1)}L${x + half(0)} ${level - tall * 0.04}Z" fill="${wall}"/>${band(0.24, 0.42)}${band(0.62, 0.8)}
    <circle cx="${x}" cy="${level - tall * 1.08}" r="${tall * 0.32}" fill="url(#glow)" opacity="${light.night ? 1 : 0.5}"/>
    <rect x="${x - tall * 0.07}" y="${level - tall * 1.03}" width="${tall * 0.14}" height="${tall * 0.03}" fill="${light.near}"/><rect x="${x - tall * 0.035}" y="${level - tall * 1.13}" width="${tall * 0.07}" height="${tall * 0.1}" fill="#ffedb5"/><path d="M${x - tall * 0.05} ${level - tall * 1.13}L${x} ${level - tall * 1.2}L${x + tall * 0.05} ${level - tall * 1.13}Z" fill="${light.near}"/>`;
}

/** A street lamp, which burns when it gets dark. */
function lantern({ height, light }: Setting, x: number, foot: number): string {
  // The post is half the picture high, while the lamp head has a fixed size in pixels.
  const top = foot - height * 0.5;
  const burns = light.night || light.sun > 0.82;
  return `${burns ? `<circle cx="${x}" cy="${top}" r="${height * 0.2}" fill="url(#glow)"/>` : ""}<path d="M${x} ${foot}V${top}" stroke="${darker(light.near, 0.2)}" stroke-width="7"/><path d="M${x - 13} ${top + 3}L${x - 9} ${top - 24}H${x + 9}L${x + 13} ${top + 3}Z" fill="${burns ? "#ffedb5" : lighter(light.near, 0.4)}"/><path d="M${x - 13} ${top - 22}L${x} ${top - 34}L${x + 13} ${top - 22}Z" fill="${darker(light.near, 0.2)}"/>`;
}

export function platform(setting: Setting, horizon: number): string {
  const { width, height, light } = setting;
  const dark = darker(light.near, 0.15);
  // The posts end at 0.82, just past the platform edge at 0.81, and are drawn after the ground, so
  // they stand on it. Their brackets spread to 60 pixels on both sides where the roof begins.
  const columns = [0.08, 0.36, 0.64, 0.92]
    .map((at) => {
      const x = width * at;
      return `<rect x="${x - 7}" y="${height * 0.16}" width="14" height="${height * 0.66}" fill="${dark}"/><path d="M${x - 60} ${height * 0.16}Q${x - 8} ${height * 0.18} ${x - 6} ${height * 0.3}H${x + 6}Q${x + 8} ${height * 0.18} ${x + 60} ${height * 0.16}Z" fill="${dark}"/>`;
    })
    .join("");
  // Each lamp hangs midway between two columns: 0.22 lies between 0.08 and 0.36. Its cord starts
  // at 0.12, inside the roof, and has the same dark colour, so its upper end does not show.
  const lamps = [0.22, 0.5, 0.78]
    .map((at) => {
      const x = width * at;
      return `<circle cx="${x}" cy="${height * 0.22}" r="${height * 0.22}" fill="url(#glow)" opacity="${light.night ? 1 : 0.3}"/><path d="M${x} ${height * 0.12}V${height * 0.2}" stroke="${dark}" stroke-width="3"/><ellipse cx="${x}" cy="${height * 0.215}" rx="20" ry="8" fill="#fff0c4"/>`;
    })
    .join("");
  const rail = (y: number) =>
    `<rect y="${height * y}" width="${width}" height="4" fill="${lighter(light.far, 0.3)}"/>`;
  // The bed of the track is as high as the whole picture and runs out at the bottom; the platform
  // covers what is too much. The roof comes after the columns to hide their upper ends, and the
  // lamps come last so that their glow falls on everything.
  return `${towers(setting, horizon, height * 0.22, 14, depth(setting, 0.25))}${ridge(setting, horizon, height * 0.04, 4, depth(setting, 0.6))}<rect y="${horizon}" width="${width}" height="${height}" fill="${depth(setting, 0.8)}"/>${rail(0.72)}${rail(0.765)}${ground(setting, height * 0.81, "#8f8880")}<rect y="${height * 0.845}" width="${width}" height="${height * 0.012}" fill="#d8b24a" opacity=".75"/>${columns}<path d="M0 0H${width}V${height * 0.13}L0 ${height * 0.16}Z" fill="${dark}"/><path d="M0 ${height * 0.16}L${width} ${height * 0.13}" stroke="${light.lamp}" stroke-width="2" opacity=".5"/>${lamps}`;
}

export function rooftop(setting: Setting, horizon: number): string {
  const { width, height, light } = setting;
  const dark = darker(light.near, 0.1);
  // Reckons the same parabola that the cord draws, so the bulbs hang on it: 0.2 of the height at
  // both ends, 0.4 in the middle. Dividing by 14 puts the first and the last of the 15 on the
  // edges of the picture.
  const bulbs = Array.from({ length: 15 }, (_, i) => {
    const share = i / 14;
    return { x: width * share, y: height * (0.2 + 0.2 * (1 - (2 * share - 1) ** 2)) };
  });
  // The 0.6 is the control point, which the curve does not reach: it sags half as far, to 0.4.
  // Change it and the formula for the bulbs has to change with it.
  const cord = `M0 ${height * 0.2}Q${width / 2} ${height * 0.6} ${width} ${height * 0.2}`;
  const lights = bulbs
    .map(
      ({ x, y }) =>
        `<circle cx="${x}" cy="${y + 6}" r="16" fill="url(#glow)"/><circle cx="${x}" cy="${y + 6}" r="4.5" fill="#ffe9a8"/>`,
    )
    .join("");
  // The middle of the water tank. Its legs and sides are set off from here in fixed pixels, so on
  // a narrow picture it takes up a larger share.
  const tank = width * 0.1;
  // The wall from 0.74 to 0.86 comes after the tank and hides the feet of its legs at 0.8; it ends
  // exactly where the ground begins. Cord and bulbs are last, as they hang in front of everything.
  return `${towers(setting, horizon + 10, height * 0.4, 16, depth(setting, 0.1))}${towers(setting, horizon + height * 0.16, height * 0.36, 10, depth(setting, 0.5))}<path d="M${tank - 44} ${height * 0.8}V${height * 0.5}H${tank + 44}V${height * 0.8}M${tank - 44} ${height * 0.62}L${tank + 44} ${height * 0.74}" stroke="${dark}" stroke-width="7" fill="none"/><path d="M${tank - 62} ${height * 0.52}V${height * 0.3}L${tank} ${height * 0.22}L${tank + 62} ${height * 0.3}V${height * 0.52}Z" fill="${dark}"/><rect y="${height * 0.74}" width="${width}" height="${height * 0.12}" fill="${darker(mix("#8c6a5c", light.near, 0.55), 0.1)}"/><rect y="${height * 0.735}" width="${width}" height="${height * 0.016}" fill="${lighter(light.far, 0.25)}"/>${ground(setting, height * 0.86, "#7d7771")}<path d="${cord}" stroke="${dark}" stroke-width="2" fill="none"/>${lights}`;
}
