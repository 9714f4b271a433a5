import { darker, lighter, mix } from "./colours.ts";
import type { Look } from "./looks.ts";

/** What a face does in one moment. */
export interface Acting {
  /** How far the mouth is open, from 0 to 3. */
  mouth?: number;
  /** 1 is an open eye, 0 a closed one. */
  lids?: number;
  /** How far the head leans towards whom it looks at, from 0 to 1. */
  lean?: number;
  /** 1 asks, -1 insists. */
  brows?: number;
}

export interface Pose {
  /** -1 is a profile to the left, 0 faces the camera, 1 is a profile to the right. */
  turn?: number;
  /** Where the eyes go, from -1 (left) to 1; with the face when absent. */
  gaze?: number;
  fromBehind?: boolean;
  smile?: boolean;
}

/** A face from the front or half turned, as SVG. Its middle is the origin, its chin lies at 1. */
export function face(look: Look, turn: number, pose: Pose, acting: Acting): string {
  const { skin, female } = look;
  const shade = darker(skin, 0.2);
  const near = turn < 0 ? 1 : -1;
  const [eyes, nose, lips, chin] = [0.36, 0.54, 0.42, 0.26].map((depth) => depth * turn) as [
    number,
    number,
    number,
    number,
  ];
  const jaw = female ? 0.43 : 0.53;
  const [left, right] = [-0.71 + Math.min(0, turn) * 0.02, 0.71 + Math.max(0, turn) * 0.02];
  const contour = `M${left}-.2C${left - 0.03}-1.12 ${right + 0.03}-1.12 ${right}-.2C${right + 0.01} .12 ${right - 0.05} .36 ${jaw + chin} .64C${0.3 + chin} .9 ${0.2 + chin} 1 ${chin} 1C${chin - 0.2} 1 ${chin - 0.3} .9 ${chin - jaw} .64C${left + 0.05} .36 ${left - 0.01} .12 ${left}-.2Z`;
  // Light comes from the left: the far cheek and the jaw lie in shadow.
  const shadow = `M${right}-.5C${right - 0.16}-.2 ${right - 0.1} .1 ${right - 0.24} .34C${right - 0.34} .6 ${0.16 + chin} .82 ${chin} 1C${0.2 + chin} 1 ${0.3 + chin} .9 ${jaw + chin} .64C${right - 0.05} .36 ${right + 0.01} .12 ${right}-.2Z`;
  const ear = (x: number) =>
    `<path d="M${x}-.14C${x + Math.sign(x) * 0.17}-.24 ${x + Math.sign(x) * 0.16} .16 ${x - Math.sign(x) * 0.02} .26Z" fill="${shade}"/>`;
  const ears = `${turn < 0.25 ? ear(left + 0.02) : ""}${turn > -0.25 ? ear(right - 0.02) : ""}`;
  const blush = [-0.42, 0.42]
    .map((at) => `<ellipse cx="${at + lips}" cy=".3" rx=".17" ry=".1" fill="#c2452f" opacity=".1"/>`)
    .join("");
  return `${turn === 0 ? ears : ear(near < 0 ? left + 0.02 : right - 0.02)}<path d="${contour}" fill="${skin}"/>${blush}<path d="${shadow}" fill="${shade}" opacity=".55"/>${look.beard ? beard(look, turn, jaw, chin, lips, left, right) : ""}${noseOf(look, nose, turn)}${mouthOf(look, lips, turn, pose.smile ?? false, acting.mouth ?? 0)}${[-1, 1].map((side) => eyeOf(look, eyes, side, turn, pose, acting)).join("")}`;
}

function noseOf({ skin, female }: Look, at: number, turn: number): string {
  const side = turn < 0 ? -1 : 1;
  const wing = female ? 0.085 : 0.11;
  const deep = darker(skin, 0.42);
  return `<path d="M${at + side * 0.02}-.06C${at + side * 0.03} .1 ${at + side * (wing + 0.02)} .18 ${at + side * wing} .3C${at + side * 0.04} .36 ${at - side * 0.02} .35 ${at - side * 0.04} .33C${at + side * 0.02} .2 ${at} .05 ${at + side * 0.02}-.06Z" fill="${darker(skin, 0.26)}" opacity=".7"/>
    <path d="M${at - wing} .31Q${at - wing * 0.4} .36 ${at} .335Q${at + wing * 0.4} .36 ${at + wing} .31" stroke="${deep}" stroke-width=".028" fill="none" stroke-linecap="round" opacity=".75"/>`;
}

function eyeOf(look: Look, middle: number, side: number, turn: number, pose: Pose, acting: Acting): string {
  const far = side * turn > 0 ? Math.abs(turn) : 0;
  const x = middle + side * 0.3 * (1 - far * 0.28);
  const wide = 0.15 * (1 - far * 0.35);
  const lids = acting.lids ?? 1;
  const line = look.female ? "#1c1414" : darker(look.skin, 0.62);
  const heavy = look.female ? 0.05 : 0.038;
  const top = -0.1 * lids + 0.045 * (1 - lids);
  const upper = `M${x - wide} .02Q${x - wide * 0.3} ${top * 1.25} ${x + wide * 0.1} ${top}Q${x + wide * 0.75} ${top * 0.9} ${x + wide} .02`;
  const lower = `Q${x} ${0.075 + 0.02 * (1 - lids)} ${x - wide} .02Z`;
  const iris = x + (pose.gaze ?? turn * 1.1) * 0.06;
  const lashes = look.female
    ? `<path d="M${x + side * wide * 0.92} .0L${x + side * (wide + 0.05)}-.045" stroke="${line}" stroke-width=".035" stroke-linecap="round"/>`
    : "";
  const open =
    lids < 0.3
      ? ""
      : `<path d="${upper}${lower}" fill="#f4efe8"/><path d="${upper}${lower}" fill="${darker(look.skin, 0.5)}" opacity=".18"/>
    <path d="M${iris - 0.068} ${top * 0.62}A.078 .078 0 1 0 ${iris + 0.068} ${top * 0.62}Z" fill="${look.eyes}"/><circle cx="${iris}" cy="-.005" r=".038" fill="#120e0d"/><circle cx="${iris - 0.028}" cy="-.035" r=".018" fill="#ffffff"/>`;
  const brows = acting.brows ?? 0;
  const brow = look.old ? "#8f8a86" : mix(darker(look.hair, 0.2), "#2a1c16", 0.35);
  const [inner, outer] = [x - side * 0.13, x + side * (wide + 0.07)];
  const lift = -0.225 - Math.max(0, brows) * 0.05;
  const thick = look.female ? 0.042 : 0.066;
  const arch = `M${inner} ${lift + 0.03 - Math.min(0, brows) * 0.05}Q${x + side * 0.04} ${lift - 0.075} ${outer} ${lift + 0.035}Q${x + side * 0.04} ${lift - 0.075 + thick} ${inner} ${lift + 0.03 + thick - Math.min(0, brows) * 0.05}Z`;
  const glasses = look.glasses
    ? `<rect x="${x - wide - 0.07}" y="-.14" width="${2 * wide + 0.14}" height=".3" rx=".11" fill="#ffffff" fill-opacity=".08" stroke="#221d1b" stroke-width=".035"/>${side < 0 ? `<path d="M${x + wide + 0.07}-.02Q${x + wide + 0.14}-.06 ${x + wide + 0.2}-.02" stroke="#221d1b" stroke-width=".035" fill="none"/>` : ""}`
    : "";
  const wrinkles = look.old
    ? `<path d="M${x - wide * 0.8} .14Q${x} .19 ${x + wide * 0.8} .14M${x + side * (wide + 0.04)} .03L${x + side * (wide + 0.11)} .0M${x + side * (wide + 0.04)} .06L${x + side * (wide + 0.11)} .08" stroke="${darker(look.skin, 0.4)}" stroke-width=".016" fill="none" opacity=".6"/>`
    : "";
  return `${open}<path d="${upper}" stroke="${line}" stroke-width="${heavy}" fill="none" stroke-linecap="round"/>${lids > 0.3 ? `<path d="M${x - wide * 0.8} ${top - 0.045}Q${x} ${top - 0.085} ${x + wide * 0.85} ${top - 0.03}" stroke="${darker(look.skin, 0.4)}" stroke-width=".016" fill="none" opacity=".6"/>` : ""}${lashes}<path d="${arch}" fill="${brow}"/>${glasses}${wrinkles}`;
}

function mouthOf(look: Look, at: number, turn: number, smile: boolean, open: number): string {
  const lips = look.female ? mix(look.skin, "#a8323c", 0.55) : mix(look.skin, "#7a3428", 0.36);
  const dark = darker(mix(look.skin, "#5a1f1c", 0.6), 0.45);
  const wide = (look.female ? 0.185 : 0.21) + (smile ? 0.05 : 0) - (open === 2 ? 0.03 : 0);
  const squeeze = Math.abs(turn) * 0.05;
  const [left, right] = [at - wide + (turn < 0 ? squeeze : 0), at + wide - (turn > 0 ? squeeze : 0)];
  const y = 0.575;
  const corner = y - (smile ? 0.055 : 0.008);
  const drop = [0, 0.035, 0.09, 0.15][open]!;
  const upper = `M${left} ${corner}Q${at - 0.08} ${y - 0.05} ${at - 0.035} ${y - 0.045}Q${at} ${y - 0.03} ${at + 0.035} ${y - 0.045}Q${at + 0.08} ${y - 0.05} ${right} ${corner}`;
  const lower = y + drop;
  const inside =
    open > 0
      ? `<path d="M${left + 0.02} ${corner}Q${at} ${y - 0.02} ${right - 0.02} ${corner}Q${at + 0.1} ${lower + 0.015} ${at} ${lower + 0.015}Q${at - 0.1} ${lower + 0.015} ${left + 0.02} ${corner}Z" fill="${dark}"/>${open > 1 ? `<path d="M${at - wide * 0.55} ${y - 0.005}Q${at} ${y - 0.012} ${at + wide * 0.55} ${y - 0.005}L${at + wide * 0.45} ${y + 0.025}Q${at} ${y + 0.035} ${at - wide * 0.45} ${y + 0.025}Z" fill="#f3ece2"/>` : ""}`
      : `<path d="M${left} ${corner}Q${at} ${y + (smile ? 0.05 : 0.012)} ${right} ${corner}" stroke="${dark}" stroke-width=".026" fill="none" stroke-linecap="round"/>`;
  const seam = open > 0 ? lower : y + (smile ? 0.02 : 0);
  return `<path d="${upper}Q${at} ${y + 0.01} ${left} ${corner}Z" fill="${darker(lips, 0.12)}"/>
    <path d="M${left + 0.02} ${corner}Q${at - 0.1} ${seam + 0.01} ${at} ${seam + 0.01}Q${at + 0.1} ${seam + 0.01} ${right - 0.02} ${corner}Q${at + 0.1} ${seam + 0.085} ${at} ${seam + 0.085}Q${at - 0.1} ${seam + 0.085} ${left + 0.02} ${corner}Z" fill="${lips}"/>
    ${inside}<path d="M${at - 0.05} ${seam + 0.05}Q${at} ${seam + 0.06} ${at + 0.05} ${seam + 0.05}" stroke="${lighter(lips, 0.35)}" stroke-width=".016" fill="none" stroke-linecap="round" opacity=".7"/>
    <path d="M${at - 0.09} ${seam + 0.135}Q${at} ${seam + 0.165} ${at + 0.09} ${seam + 0.135}" stroke="${darker(look.skin, 0.35)}" stroke-width=".022" fill="none" stroke-linecap="round" opacity=".45"/>`;
}

function beard(
  look: Look,
  _turn: number,
  jaw: number,
  chin: number,
  lips: number,
  left: number,
  right: number,
): string {
  return `<path d="M${left - 0.01}-.08C${left + 0.02} .2 ${left + 0.12} .34 ${lips - 0.3} .42C${lips - 0.2} .4 ${lips - 0.12} .41 ${lips} .435C${lips + 0.12} .41 ${lips + 0.2} .4 ${lips + 0.3} .42C${right - 0.12} .34 ${right - 0.02} .2 ${right + 0.01}-.08C${right + 0.02} .14 ${right - 0.03} .38 ${jaw + chin + 0.015} .66C${0.31 + chin} .94 ${0.2 + chin} 1.04 ${chin} 1.04C${chin - 0.2} 1.04 ${chin - 0.31} .94 ${chin - jaw - 0.015} .66C${left + 0.03} .38 ${left - 0.02} .14 ${left - 0.01}-.08Z" fill="${darker(mix(look.hair, look.skin, 0.12), 0.2)}" opacity=".93"/>`;
}
