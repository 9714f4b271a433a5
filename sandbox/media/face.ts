/*
 * Draws a head as a string of SVG from a look, a turn, a pose and a moment of acting. `face` first
 * works out how far each feature slides sideways, gathers that in one `Turned`, and hands it to
 * the helpers, which return markup for the nose, eyes, mouth and beard. The pieces are joined from
 * back to front, since later SVG shapes cover earlier ones. The gradients `hollow`, `blush` and
 * `shine` are named here by id alone, so the drawing around the face has to hold them.
 */
import { darker, lighter, mix } from "./colours.ts";
import type { SeenLook } from "./people.ts";
import { round } from "./shading.ts";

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

/**
 * `face` reads the gaze and the smile from here; the turn it draws comes as an argument of its
 * own.
 */
export interface Pose {
  /** -1 is a profile to the left, 0 faces the camera, 1 is a profile to the right. */
  turn?: number;
  /** Where the eyes go, from -1 (left) to 1; with the face when absent. */
  gaze?: number;
  fromBehind?: boolean;
  smile?: boolean;
}

/** A face as it is turned: what stands out from it moves further than its outline. */
interface Turned {
  look: SeenLook;
  turn: number;
  /**
   * Sideways place of the middle between the eyes. Like the nose, lips and chin it is the turn
   * times a depth: at a turn of 0.5 the eyes lie at 0.18 and the nose at 0.25.
   */
  eyes: number;
  nose: number;
  lips: number;
  chin: number;
  left: number;
  right: number;
  /**
   * Half the width of the jaw, measured from a middle that moves with the chin.
   */
  jaw: number;
}

/** A face from the front or half turned, as SVG. Its middle is the origin, its chin lies at 1. */
export function face(look: SeenLook, turn: number, pose: Pose, acting: Acting): string {
  const { skin, female } = look;
  const [eyes, nose, lips, chin] = [0.36, 0.5, 0.4, 0.28].map((depth) => depth * turn) as [
    number,
    number,
    number,
    number,
  ];
  const jaw = female ? 0.47 : 0.56;
  // Just the side from which the face turns away moves in: at a turn of 1 the left edge lies at
  // -0.685 and the right one stays at 0.735.
  const [left, right] = [-0.735 + Math.max(0, turn) * 0.05, 0.735 + Math.min(0, turn) * 0.05];
  const turned: Turned = { look, turn, eyes, nose, lips, chin, left, right, jaw };
  const low = female ? 0.99 : 1.02;
  // Runs from the left temple over the crown, down the right cheek to the chin and back up. A
  // constant with a minus may touch the number before it, as the sign separates them; a digit in
  // its place would run into that number.
  const contour = `M${left}-.2C${left - 0.03}-1.12 ${right + 0.03}-1.12 ${right}-.2C${right + 0.02} .14 ${right - 0.02} .4 ${jaw + chin * 0.8} .66C${0.34 + chin} .9 ${0.2 + chin} ${low} ${chin} ${low}C${chin - 0.2} ${low} ${chin - 0.34} .9 ${chin * 0.8 - jaw} .66C${left + 0.02} .4 ${left - 0.02} .14 ${left}-.2Z`;
  const ear = (x: number) => {
    const side = Math.sign(x);
    const shell = `M${x}-.14C${x + side * 0.17}-.26 ${x + side * 0.16} .16 ${x - side * 0.02} .28Z`;
    // Light from the left finds no edge on the right one.
    const whole =
      side < 0 ? round(shell, darker(skin, 0.1)) : `<path d="${shell}" fill="${darker(skin, 0.38)}"/>`;
    return `${whole}<path d="M${x + side * 0.04}-.06Q${x + side * 0.1} .02 ${x + side * 0.03} .16" stroke="${darker(skin, 0.5)}" stroke-width=".025" fill="none" opacity=".6"/>`;
  };
  // Around the front both ears show; from 0.25 on, the one on the side towards which the face
  // turns is left out. They come before the contour, so the head covers their inner edge.
  const ears = `${turn < 0.25 ? ear(right - 0.02) : ""}${turn > -0.25 ? ear(left + 0.02) : ""}`;
  const spot = (id: string, x: number, y: number, wide: number, high: number) =>
    `<ellipse cx="${x.toFixed(3)}" cy="${y}" rx="${wide}" ry="${high}" fill="url(#${id})"/>`;
  // These tints have to lie on the skin but under the beard, nose, mouth and eyes, or they would
  // stain them.
  const modelled = [
    spot("hollow", eyes - 0.3, -0.06, 0.25, 0.17),
    spot("hollow", eyes + 0.3, -0.06, 0.25, 0.17),
    spot("hollow", lips, 0.74, 0.16, 0.05),
    spot("blush", lips - 0.4, 0.3, 0.24, 0.18),
    spot("blush", lips + 0.4, 0.3, 0.24, 0.18),
    spot("shine", eyes - 0.12, -0.5, 0.42, 0.22),
    spot("shine", lips - 0.36, 0.2, 0.18, 0.12),
  ].join("");
  // The eyes come last because they bring the glasses, which must lie over the nose.
  const both = [-1, 1].map((side) => eyeOf(turned, side, pose, acting)).join("");
  return `${ears}${round(contour, skin)}${modelled}${look.beard ? beard(turned) : ""}${noseOf(turned)}${mouthOf(turned, pose.smile ?? false, acting.mouth ?? 0)}${both}`;
}

function noseOf({ look: { skin, female }, nose: at, eyes, turn }: Turned): string {
  // Its shadow falls to the right, or on the cheek that the face turns away.
  const side = turn < -0.1 ? -1 : 1;
  const wing = female ? 0.095 : 0.12;
  const deep = darker(skin, 0.45);
  // The shadow starts at the place of the eyes and ends at that of the nose, so the bridge slants
  // by itself as the two drift apart. The line under the nostrils ignores the side and stays
  // symmetrical.
  return `<path d="M${eyes + side * 0.07}-.1C${at * 0.9 + side * 0.04} .06 ${at + side * (wing + 0.02)} .16 ${at + side * (wing + 0.015)} .29C${at + side * 0.06} .37 ${at} .35 ${at - side * 0.02} .33C${at + side * 0.02} .2 ${eyes + side * 0.03} .04 ${eyes + side * 0.07}-.1Z" fill="${darker(skin, 0.4)}" opacity=".42"/>
    <ellipse cx="${at - side * 0.02}" cy=".24" rx=".05" ry=".06" fill="url(#shine)"/>
    <path d="M${at - wing} .27Q${at - wing - 0.02} .33 ${at - wing * 0.5} .335Q${at} .375 ${at + wing * 0.5} .335Q${at + wing + 0.02} .33 ${at + wing} .27" stroke="${deep}" stroke-width=".026" fill="none" stroke-linecap="round" opacity=".75"/>`;
}

function eyeOf({ look, eyes, turn }: Turned, side: number, pose: Pose, acting: Acting): string {
  // The eye on the side towards which the face turns is the farther one, and it moves in and
  // narrows. At a turn of 0.5 the right eye lies at 0.438 instead of 0.48 and is 0.12 instead of
  // 0.145 to each side.
  const far = side * turn > 0 ? Math.abs(turn) : 0;
  const x = eyes + side * 0.3 * (1 - far * 0.28);
  const wide = 0.145 * (1 - far * 0.35);
  const lids = acting.lids ?? 1;
  const line = look.female ? "#1c1414" : darker(look.skin, 0.66);
  const heavy = look.female ? 0.042 : 0.034;
  // Goes from -0.088 for an open eye to 0.045 for a closed one. That is below the corners at 0.02,
  // so a closed lid sags downwards.
  const top = -0.088 * lids + 0.045 * (1 - lids);
  const upper = `M${x - wide} .02Q${x - wide * 0.3} ${top * 1.25} ${x + wide * 0.1} ${top}Q${x + wide * 0.75} ${top * 0.9} ${x + wide} .02`;
  // Goes on from the right corner, where `upper` ends, and closes the shape; it is no path by
  // itself.
  const lower = `Q${x} ${0.07 + 0.02 * (1 - lids)} ${x - wide} .02Z`;
  // A gaze of 0 looks at the camera even out of a turned face, while a missing one runs a little
  // ahead of the turn.
  const iris = x + (pose.gaze ?? turn * 1.15) * 0.062;
  const lashes = look.female
    ? `<path d="M${x + side * wide * 0.92} .0L${x + side * (wide + 0.035)}-.03" stroke="${line}" stroke-width=".028" stroke-linecap="round"/>`
    : "";
  // Nearly closed eyes show just the line of the lid. Otherwise the iris hangs from a chord that
  // sinks with the lid, so it does not stick out above it.
  const open =
    lids < 0.3
      ? ""
      : `<path d="${upper}${lower}" fill="${look.white}"/>
    <path d="M${iris - 0.064} ${top * 0.62}A.074 .074 0 1 0 ${iris + 0.064} ${top * 0.62}Z" fill="${look.eyes}"/><circle cx="${iris}" cy="-.003" r=".036" fill="#120e0d"/><circle cx="${iris - 0.026}" cy="-.03" r=".016" fill="#ffffff"/><path d="${upper}L${x + wide} .03Q${x} ${top + 0.06} ${x - wide} .03Z" fill="#1a0c10" opacity=".28"/>`;
  const brows = acting.brows ?? 0;
  const brow = look.old ? mix("#8f8a86", look.skin, 0.2) : mix(darker(look.hair, 0.2), "#2a1c16", 0.35);
  const [inner, outer] = [x - side * 0.14, x + side * (wide + 0.07)];
  // Asking raises the whole brow by up to 0.05. Insisting leaves it there and pulls the inner end
  // down by as much, because y grows downwards.
  const lift = -0.215 - Math.max(0, brows) * 0.05;
  const thick = look.female ? 0.042 : 0.066;
  const frown = Math.min(0, brows) * 0.05;
  const arch = `M${inner} ${lift + 0.03 - frown}Q${x + side * 0.04} ${lift - 0.065} ${outer} ${lift + 0.035}Q${x + side * 0.04} ${lift - 0.065 + thick} ${inner} ${lift + 0.03 + thick - frown}Z`;
  // A lens belongs to each eye, but the left one alone adds the bridge, which would otherwise be
  // drawn twice.
  const glasses = look.glasses
    ? `<rect x="${x - wide - 0.07}" y="-.14" width="${2 * wide + 0.14}" height=".3" rx=".11" fill="#ffffff" fill-opacity=".08" stroke="#221d1b" stroke-width=".03"/>${side < 0 ? `<path d="M${x + wide + 0.07}-.02Q${x + wide + 0.14}-.06 ${x + wide + 0.2}-.02" stroke="#221d1b" stroke-width=".03" fill="none"/>` : ""}`
    : "";
  const fold = darker(look.skin, 0.42);
  const wrinkles = look.old
    ? `<path d="M${x - wide * 0.8} .14Q${x} .19 ${x + wide * 0.8} .14M${x + side * (wide + 0.04)} .03L${x + side * (wide + 0.11)} .0M${x + side * (wide + 0.04)} .06L${x + side * (wide + 0.11)} .08M${x + side * 0.02} .42Q${x + side * 0.0} .5 ${x - side * 0.02} .6" stroke="${fold}" stroke-width=".016" fill="none" opacity=".6"/>`
    : "";
  const crease =
    lids > 0.3
      ? `<path d="M${x - wide * 0.8} ${top - 0.04}Q${x} ${top - 0.08} ${x + wide * 0.85} ${top - 0.028}" stroke="${fold}" stroke-width=".016" fill="none" opacity=".6"/>`
      : "";
  return `${open}<path d="${upper}" stroke="${line}" stroke-width="${heavy}" fill="none" stroke-linecap="round"/>${crease}${lashes}<path d="${arch}" fill="${brow}"/>${glasses}${wrinkles}`;
}

function mouthOf({ look, lips: at, turn }: Turned, smile: boolean, open: number): string {
  const lips = look.female ? mix(look.skin, "#a8323c", 0.5) : mix(look.skin, "#7a3428", 0.34);
  const dark = darker(mix(look.skin, "#5a1f1c", 0.6), 0.5);
  const wide = (look.female ? 0.19 : 0.215) + (smile ? 0.05 : 0) - (open === 2 ? 0.03 : 0);
  const squeeze = Math.abs(turn) * 0.08;
  // The corner on the far side moves in, by 0.04 at a turn of 0.5.
  const [left, right] = [at - wide + (turn < 0 ? squeeze : 0), at + wide - (turn > 0 ? squeeze : 0)];
  const y = 0.575;
  const corner = y - (smile ? 0.055 : 0.004);
  // The opening is an index, so it must be a whole number from 0 to 3; anything else finds no
  // entry and puts NaN into the paths.
  const drop = [0, 0.035, 0.09, 0.15][open]!;
  const upper = `M${left} ${corner}Q${at - 0.08} ${y - 0.05} ${at - 0.035} ${y - 0.048}Q${at} ${y - 0.032} ${at + 0.035} ${y - 0.048}Q${at + 0.08} ${y - 0.05} ${right} ${corner}`;
  const lower = y + drop;
  const teeth = `<path d="M${at - wide * 0.55} ${y - 0.005}Q${at} ${y - 0.012} ${at + wide * 0.55} ${y - 0.005}L${at + wide * 0.45} ${y + 0.022}Q${at} ${y + 0.032} ${at - wide * 0.45} ${y + 0.022}Z" fill="${look.white}"/>`;
  const inside =
    open > 0
      ? `<path d="M${left + 0.02} ${corner}Q${at} ${y - 0.02} ${right - 0.02} ${corner}Q${at + 0.1} ${lower + 0.015} ${at} ${lower + 0.015}Q${at - 0.1} ${lower + 0.015} ${left + 0.02} ${corner}Z" fill="${dark}"/>${open > 1 ? teeth : ""}`
      : `<path d="M${left} ${corner}Q${at} ${y + (smile ? 0.05 : 0.012)} ${right} ${corner}" stroke="${dark}" stroke-width=".022" fill="none" stroke-linecap="round"/>`;
  // The lower lip hangs from here and sinks with the opening: at 2 it starts at 0.665 instead of
  // 0.575. The upper lip stays where it is.
  const seam = open > 0 ? lower : y + (smile ? 0.02 : 0);
  return `<path d="${upper}Q${at} ${y + 0.01} ${left} ${corner}Z" fill="${darker(lips, 0.18)}"/>
    <path d="M${left + 0.02} ${corner}Q${at - 0.1} ${seam + 0.01} ${at} ${seam + 0.01}Q${at + 0.1} ${seam + 0.01} ${right - 0.02} ${corner}Q${at + 0.1} ${seam + 0.085} ${at} ${seam + 0.085}Q${at - 0.1} ${seam + 0.085} ${left + 0.02} ${corner}Z" fill="${lips}"/>
    ${inside}<path d="M${at - 0.07} ${seam + 0.045}Q${at - 0.02} ${seam + 0.058} ${at + 0.03} ${seam + 0.045}" stroke="${lighter(lips, 0.4)}" stroke-width=".016" fill="none" stroke-linecap="round" opacity=".7"/>`;
}

/**
 * Follows the jaw of the contour slightly outside it and ends at 1.08, below the chin, so a change
 * to that outline has to be made here too. It also covers the place of the mouth, which is why the
 * mouth is drawn after it.
 */
function beard({ look, jaw, chin, lips, left, right }: Turned): string {
  const colour = darker(mix(look.hair, look.skin, 0.14), 0.16);
  return `<path d="M${left - 0.01}-.08C${left + 0.02} .2 ${left + 0.12} .34 ${lips - 0.3} .42C${lips - 0.2} .4 ${lips - 0.12} .41 ${lips} .435C${lips + 0.12} .41 ${lips + 0.2} .4 ${lips + 0.3} .42C${right - 0.12} .34 ${right - 0.02} .2 ${right + 0.01}-.08C${right + 0.03} .16 ${right - 0.01} .42 ${jaw + chin * 0.8 + 0.015} .68C${0.35 + chin} .95 ${0.2 + chin} 1.08 ${chin} 1.08C${chin - 0.2} 1.08 ${chin - 0.35} .95 ${chin * 0.8 - jaw - 0.015} .68C${left + 0.01} .42 ${left - 0.03} .16 ${left - 0.01}-.08Z" fill="${colour}" opacity=".92"/>`;
}
