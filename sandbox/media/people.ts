import { darker, lighter, mix } from "./colours.ts";
import { hairs, type Look } from "./looks.ts";

export interface Pose {
  /** -1 is a profile to the left, 0 faces the camera, 1 is a profile to the right. */
  turn?: number;
  fromBehind?: boolean;
  smile?: boolean;
}

/** Head, shoulders and chest as SVG. The head's middle is at `x`, `y`, and the head is two `size` high. */
export function bust(look: Look, x: number, y: number, size: number, pose: Pose = {}): string {
  const { turn = 0, fromBehind = false, smile = false } = pose;
  const side = turn < 0 ? -1 : 1;
  const profile = Math.abs(turn) >= 0.7 && !fromBehind;
  const neck = `<path d="M-.34.6L-.36 1.45C-.2 1.75.2 1.75.36 1.45L.34.6Z" fill="${darker(look.skin, 0.18)}"/>`;
  const head = fromBehind
    ? backOfHead(look)
    : profile
      ? headFromSide(look, smile)
      : headFromFront(look, turn * 0.34, smile);
  return placed(
    [
      profile ? turned(hangingHair(look), side, -0.3) : hangingHair(look),
      neck,
      chest(look, fromBehind),
      profile ? turned(head, side) : head,
    ],
    x,
    y,
    size,
  );
}

/** What was drawn looking to the right, looking to this side. */
function turned(content: string, side: number, shift = 0): string {
  return `<g transform="scale(${side} 1) translate(${shift} 0)">${content}</g>`;
}

/** What is seen behind the neck. */
function hangingHair(look: Look): string {
  const fill = `fill="${darker(look.hair, 0.25)}"`;
  if (look.hairStyle === "long") {
    return `<path d="M-.95-.35C-1-1.35 1-1.35.95-.35C1 .5 1.2 1.2 1.05 1.95C.5 2.15-.5 2.15-1.05 1.95C-1.2 1.2-1 .5-.95-.35Z" ${fill}/>`;
  }
  if (look.hairStyle === "bob") {
    return `<path d="M-.92-.3C-1-1.35 1-1.35.92-.3C1 .3 1.1.6.98 1C.5 1.15-.5 1.15-.98 1C-1.1.6-1 .3-.92-.3Z" ${fill}/>`;
  }
  if (look.hairStyle === "bun") return `<circle cy="-1.2" r=".36" ${fill}/>`;
  return look.hairStyle === "curly" && look.female ? curls(darker(look.hair, 0.25), 1.12, true) : "";
}

function headFromFront(look: Look, shift: number, smile: boolean): string {
  const shade = darker(look.skin, 0.18);
  const chin = look.female ? 0.32 : 0.42;
  const ears = [-0.74, 0.74].map((at) => `<ellipse cx="${at}" cy=".05" rx=".1" ry=".17" fill="${shade}"/>`);
  const face = `<path d="M-.72-.2C-.76-1.12.76-1.12.72-.2C.7.42 ${chin}.96 0 .98C-${chin}.96-.7.42-.72-.2Z" fill="${look.skin}"/>`;
  // Light falls from one side.
  const shadow = `<path d="M0-.89C.37-.89.74-.66.72-.2C.7.42 ${chin}.96 0 .98C.35.6.42-.3 0-.89Z" fill="${shade}" opacity=".38"/>`;
  const beard = look.beard
    ? `<path d="M-.69.05C-.62.2-.5.3-.34.34C-.15.28.15.28.34.34C.5.3.62.2.69.05C.68.5.42 1.06 0 1.08C-.42 1.06-.68.5-.69.05Z" fill="${look.hair}" opacity=".92"/>`
    : "";
  const nose = `<path d="M${shift * 1.15 + 0.02} .08Q${shift * 1.15 + 0.1} .3 ${shift * 1.15 - 0.05} .33" stroke="${darker(look.skin, 0.45)}" stroke-width=".035" fill="none" stroke-linecap="round" opacity=".7"/>`;
  const bridge = look.glasses
    ? `<path d="M${shift - 0.1} 0H${shift + 0.1}" stroke="#26221f" stroke-width=".035"/>`
    : "";
  return [
    ...ears,
    face,
    shadow,
    beard,
    eye(look, shift - 0.3, 0.13, shift * 0.12),
    eye(look, shift + 0.3, 0.13, shift * 0.12),
    bridge,
    nose,
    mouth(look, shift, 0.2, smile),
    hairFromFront(look, shift),
  ].join("");
}

/** Looks to the right. */
function headFromSide(look: Look, smile: boolean): string {
  const shade = darker(look.skin, 0.18);
  const face = `<path d="M-.35-.85C.2-1 .62-.75.64-.3L.65-.08L.88.27C.88.35.74.36.7.37L.74.5L.69.57L.72.67C.68.9.42 1 .1.88L-.42.6C-.75 0-.65-.6-.35-.85Z" fill="${look.skin}"/>`;
  const jaw = `<path d="M-.42.6L.1.88C.3.96.5.92.6.84C.3.8 0 .6-.1.2Z" fill="${shade}" opacity=".5"/>`;
  const beard = look.beard
    ? `<path d="M-.15.1C0 .35.3.45.62.44L.68.56L.72.68C.7.98.4 1.08.08.95L-.2.72Z" fill="${look.hair}" opacity=".92"/>`
    : "";
  const ear = `<ellipse cx="-.12" cy=".08" rx=".1" ry=".17" fill="${shade}"/>`;
  const hair =
    look.hairStyle === "bald"
      ? ""
      : look.hairStyle === "curly"
        ? `<g transform="translate(-.22 0)">${curls(look.hair, 0.72)}</g><path d="M-.2-.75L-.15.1C-.3.5-.6.6-.75.35C-1-.1-.8-.7-.2-.75Z" fill="${look.hair}"/>`
        : `<path d="M.66-.45C.45-.62.2-.6.08-.4C0-.2 0-.05-.02.0C-.2-.1-.28.05-.22.3L-.4.62C-1 .45-1.1-.45-.78-.88C-.35-1.3.55-1.2.66-.45Z" fill="${look.hair}"/>`;
  return face + jaw + beard + eye(look, 0.47, 0.08, 0.03) + mouth(look, 0.58, 0.1, smile) + ear + hair;
}

function backOfHead(look: Look): string {
  if (look.hairStyle === "bald")
    return `<path d="M-.72-.2C-.76-1.12.76-1.12.72-.2C.7.42.4.9 0 .9C-.4.9-.7.42-.72-.2Z" fill="${look.skin}"/>`;
  if (look.hairStyle === "curly") return curls(look.hair, look.female ? 1.12 : 0.85, true);
  const strands = `<path d="M-.2-1C-.5-.4-.4.3-.28.85M.25-1C.5-.4.42.3.3.85" stroke="${darker(look.hair, 0.25)}" stroke-width=".05" fill="none"/>`;
  return `<path d="M-.78-.1C-.85-1.22.85-1.22.78-.1C.76.4.5.8.3.92L-.3.92C-.5.8-.76.4-.78-.1Z" fill="${look.hair}"/>${strands}`;
}

function eye(look: Look, at: number, wide: number, glance: number): string {
  const brow = look.hair === hairs[6] ? "#8a8684" : darker(look.hair, 0.1);
  const line = darker(look.skin, 0.45);
  const lid = look.female ? ["#1b1413", 0.045] : [line, 0.03];
  const glasses = `<circle cx="${at}" cy=".02" r=".2" fill="#ffffff" fill-opacity=".1" stroke="#26221f" stroke-width=".035"/>`;
  const wrinkle = `<path d="M${at - 0.12} .17Q${at} .22 ${at + 0.12} .17" stroke="${line}" stroke-width=".018" fill="none" opacity=".6"/>`;
  return `<ellipse cx="${at}" cy=".02" rx="${wide}" ry=".075" fill="#f8f4ee"/>
    <circle cx="${at + glance}" cy=".02" r=".065" fill="${look.eyes}"/><circle cx="${at + glance}" cy=".02" r=".032" fill="#15110f"/>
    <path d="M${at - wide - 0.02} 0Q${at}-.12 ${at + wide + 0.02} 0" stroke="${lid[0]}" stroke-width="${lid[1]}" fill="none" stroke-linecap="round"/>
    <path d="M${at - wide - 0.05}-.17Q${at}-.26 ${at + wide + 0.05}-.18" stroke="${brow}" stroke-width="${look.female ? 0.045 : 0.07}" fill="none" stroke-linecap="round"/>
    ${look.glasses ? glasses : ""}${look.old ? wrinkle : ""}`;
}

function mouth(look: Look, at: number, half: number, smile: boolean): string {
  const lips = look.female ? mix(look.skin, "#a52f3a", 0.6) : darker(look.skin, 0.35);
  if (smile) {
    const wide = half + 0.06;
    return `<path d="M${at - wide} .52Q${at} .6 ${at + wide} .52Q${at} .82 ${at - wide} .52Z" fill="#fbf6f0" stroke="${lips}" stroke-width=".04"/>`;
  }
  return `<path d="M${at - half} .58Q${at} .62 ${at + half} .58" stroke="${lips}" stroke-width="${look.female ? 0.08 : 0.05}" fill="none" stroke-linecap="round"/>`;
}

function hairFromFront(look: Look, shift: number): string {
  const shade = darker(look.hair, 0.25);
  const part = shift * 0.6 + (look.female ? 0.18 : -0.25);
  switch (look.hairStyle) {
    case "bald":
      return `<ellipse cx="-.25" cy="-.72" rx=".22" ry=".1" fill="#ffffff" opacity=".16"/>`;
    case "curly":
      return curls(look.hair, 0.78);
    case "short":
      return `<path d="M-.78-.02C-.95-1.3.95-1.35.78-.02C.74-.25.7-.42.58-.52C.2-.42-.2-.5-.44-.66C-.6-.5-.72-.3-.78-.02Z" fill="${look.hair}"/><path d="M-.44-.68C-.1-.95.4-.95.62-.55" stroke="${shade}" stroke-width=".04" fill="none"/>`;
    default:
      return `<path d="M-.84.3C-1.05-1.32 1.05-1.32.84.3C.78-.1.66-.45 ${part}-.78C${part - 0.3}-.5-.72-.2-.84.3Z" fill="${look.hair}"/><path d="M${part}-.8C.4-.8.68-.4.76-.05M${part}-.8C-.2-.75-.6-.4-.74-.02" stroke="${shade}" stroke-width=".035" fill="none"/>`;
  }
}

/** A wreath over the forehead, or with `full` a whole head of hair. */
function curls(colour: string, radius: number, full = false): string {
  const rings: string[] = [];
  for (let i = 0; i <= 16; i++) {
    const angle = Math.PI * (0.95 + (1.1 * i) / 16);
    const y = Math.sin(angle) * radius - 0.12;
    if (full || y < -0.42) rings.push(`<circle cx="${Math.cos(angle) * radius}" cy="${y}" r=".27"/>`);
  }
  const behind = `<circle cy="-.2" r="${radius * 0.95}"/><circle cx="-1" cy=".35" r=".34"/><circle cx="1" cy=".35" r=".34"/><circle cx="-.9" cy=".75" r=".3"/><circle cx=".9" cy=".75" r=".3"/>`;
  return `<g fill="${colour}">${full ? behind : ""}${rings.join("")}</g>`;
}

function chest(look: Look, fromBehind = false): string {
  const shade = darker(look.clothes, 0.22);
  const light = lighter(look.clothes, 0.14);
  const wide = look.female ? 1.62 : 1.95;
  const body = `M-.4 1.28C-.7 1.45-${wide - 0.25} 1.5-${wide} 2.2L-${wide + 0.2} 5L${wide + 0.2} 5L${wide} 2.2C${wide - 0.25} 1.5.7 1.45.4 1.28C.25 1.6-.25 1.6-.4 1.28Z`;
  const cloth = `<path d="${body}" fill="${look.clothes}"/><path d="M.4 1.28C.7 1.45 ${wide - 0.25} 1.5 ${wide} 2.2L${wide + 0.2} 5L.9 5C1.1 3.5 1 2 .4 1.28Z" fill="${shade}" opacity=".55"/>`;
  if (fromBehind) return cloth;
  switch (look.garment) {
    case "coat":
      return `${cloth}<path d="M-.36 1.36L0 2.9L.36 1.36C.2 1.75-.2 1.75-.36 1.36Z" fill="#efe9df"/><path d="M-.42 1.26L-.85 1.75L-.5 1.95L0 3.3L-.36 1.4ZM.42 1.26L.85 1.75L.5 1.95L0 3.3L.36 1.4Z" fill="${light}"/><path d="M0 3.2L0 5" stroke="${shade}" stroke-width=".05"/>`;
    case "shirt":
      return `${cloth}<path d="M-.4 1.24L-.55 1.72L-.05 1.95L0 1.72L.05 1.95L.55 1.72L.4 1.24C.25 1.65-.25 1.65-.4 1.24Z" fill="${light}"/><path d="M0 1.9L0 5" stroke="${shade}" stroke-width=".04"/>`;
    case "dress":
      return `${cloth}<path d="M-.62 1.38C-.5 2.2.5 2.2.62 1.38C.4 1.2.36 1.3.34 1.2L-.34 1.2C-.36 1.3-.4 1.2-.62 1.38Z" fill="${look.skin}"/>`;
    default:
      return `${cloth}<path d="M-.46 1.26C-.4 1.78.4 1.78.46 1.26" stroke="${light}" stroke-width=".14" fill="none"/>`;
  }
}

/** A whole person, standing on the ground at `y` and `height` tall. */
export function figure(look: Look, x: number, y: number, height: number, pose: Pose = {}): string {
  const unit = height / 14.4;
  const wide = look.female ? 1.5 : 1.8;
  const trousers = look.garment === "dress" ? look.skin : mix(look.clothes, "#1d2028", 0.65);
  const shoes = "#1c1917";
  const shade = darker(look.clothes, 0.22);
  const hem = look.garment === "coat" ? 8.6 : look.garment === "dress" ? 9.4 : 6.6;
  const flare = look.garment === "dress" ? 1.9 : look.garment === "coat" ? 1.65 : 1.25;
  const legs = `<path d="M-1.1 6L-.95 12.9L-.2 12.9L0 7.4L.2 12.9L.95 12.9L1.1 6Z" fill="${trousers}"/><path d="M-1.05 12.8L-1.3 13.35L-.15 13.35L-.15 12.8ZM1.05 12.8L1.3 13.35L.15 13.35L.15 12.8Z" fill="${shoes}"/>`;
  const arms = `<path d="M-${wide} 2.1C-${wide + 0.5} 3.6-${wide + 0.55} 5-${wide + 0.35} 6.9L-${wide - 0.2} 6.9C-${wide - 0.15} 5.2-${wide - 0.3} 4-${wide - 0.45} 2.8ZM${wide} 2.1C${wide + 0.5} 3.6 ${wide + 0.55} 5 ${wide + 0.35} 6.9L${wide - 0.2} 6.9C${wide - 0.15} 5.2 ${wide - 0.3} 4 ${wide - 0.45} 2.8Z" fill="${shade}"/><circle cx="-${wide + 0.08}" cy="7.1" r=".27" fill="${look.skin}"/><circle cx="${wide + 0.08}" cy="7.1" r=".27" fill="${look.skin}"/>`;
  const skirt = `<path d="M-${wide - 0.35} 3L-1.2 5.4L-${flare} ${hem}L${flare} ${hem}L1.2 5.4L${wide - 0.35} 3Z" fill="${look.clothes}"/>`;
  const shadow = `<ellipse cx="0" cy="13.35" rx="2.3" ry=".25" fill="#000000" opacity=".35"/>`;
  const waist = look.female ? "her-waist" : "his-waist";
  const clip = `<clipPath id="${waist}"><path d="M-3-2L3-2L3 1.3L${wide} 2.2L${wide - 0.35} 3.2L1.3 4.6L-1.3 4.6L-${wide - 0.35} 3.2L-${wide} 2.2L-3 1.3Z"/></clipPath>`;
  const upper = `<g clip-path="url(#${waist})">${bust(look, 0, 0, 1, pose)}</g>`;
  return placed([shadow, legs, arms, skirt, clip, upper], x, y - 13.35 * unit, unit);
}

function placed(parts: string[], x: number, y: number, size: number): string {
  return `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) scale(${size.toFixed(2)})">${parts.join("")}</g>`;
}
