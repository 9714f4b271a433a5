/*
 * Draws a head's hair as SVG markup in head units, with the head around the origin and y growing
 * downwards. For a head seen from the front, one part belongs beneath the head and another on top
 * of it; both must get the same look and `turn` to fit together. A head seen from behind needs a
 * single drawing instead. The style selects the outline, and shades of the one hair colour give
 * depth, strands and shine.
 */
import { darker, lighter } from "./colours.ts";
import type { Look } from "./looks.ts";
import { round } from "./shading.ts";

/** What is seen of the hair behind head and neck. */
export function hairBehind({ hair, hairStyle }: Look, turn: number): string {
  const deep = darker(hair, 0.32);
  // Hair at the back moves against the turn. A bun multiplies this by 2.4 and a ponytail's root by
  // 4, as they sit further behind: at a turn of 0.5 they shift by -0.19 and -0.32, the plain back
  // by -0.08.
  const back = -turn * 0.16;
  switch (hairStyle) {
    case "long":
      // In these paths a minus sign also separates two numbers. A coordinate changed from negative
      // to positive needs a space before it, or it runs into the previous number.
      return `${round(`M${-0.84 + back}-.35C-1-1.42 1-1.42 ${0.84 + back}-.35C${1.02 + back} .3 ${1 + back} 1 ${1.1 + back} 1.85C${0.75 + back} 2.1 ${0.5 + back} 1.95 .3 1.7L-.3 1.7C${-0.5 + back} 1.95 ${-0.75 + back} 2.1 ${-1.1 + back} 1.85C${-1 + back} 1 ${-1.02 + back} .3 ${-0.84 + back}-.35Z`, deep)}`;
    case "bob":
      return `${round(`M${-0.86 + back}-.3C-1-1.4 1-1.4 ${0.86 + back}-.3C${1 + back} .2 ${1.03 + back} .55 ${0.93 + back} .88C${0.6 + back} 1.02 ${-0.6 + back} 1.02 ${-0.93 + back} .88C${-1.03 + back} .55 ${-1 + back} .2 ${-0.86 + back}-.3Z`, deep)}`;
    case "bun":
      return `<circle cx="${back * 2.4}" cy="-1.22" r=".34" fill="${deep}"/><path d="M${-0.3 + back * 2.4}-1.3Q${back * 2.4}-1.5 ${0.26 + back * 2.4}-1.34" stroke="${lighter(hair, 0.14)}" stroke-width=".05" fill="none" opacity=".7"/>`;
    case "ponytail":
      return `${round(`M${back * 4}-.95C${back * 4 - turn * 0.9 - 0.1}-1 ${back * 5 - turn * 0.5 - 0.25} .3 ${back * 4 - turn * 0.4 - 0.1} 1.25C${back * 3} 1 ${back * 3 + 0.3} 0 ${back * 2 + 0.35}-.7Z`, deep)}`;
    case "bald":
      return "";
    default:
      // Crop, short, swept and curly share this plain disc, which fills in behind the head; their
      // shape comes from the hair in front.
      return `<circle cx="${back}" cy="-.28" r=".74" fill="${deep}"/>`;
  }
}

/** What frames the face. */
export function hairInFront(look: Look, turn: number): string {
  const { hair, hairStyle, female } = look;
  const deep = darker(hair, 0.28);
  const shine = lighter(hair, 0.16);
  // Of a turned head one sees more of the side that it turns away.
  const s = -turn * 0.07;
  // The parting moves with the turn, as the face does, while `s` moves the sides the other way. At
  // a turn of 0.5 a female head has its parting at 0.31 and its sides shifted by -0.035.
  const part = turn * 0.3 + (female ? 0.16 : -0.2);
  const strand = (path: string, colour: string, wide = 0.035, opacity = 0.7) =>
    `<path d="${path}" stroke="${colour}" stroke-width="${wide}" fill="none" stroke-linecap="round" opacity="${opacity}"/>`;
  switch (hairStyle) {
    case "bald":
      return `<path d="M-.4-.66Q-.22-.8 .02-.8" stroke="#ffffff" stroke-width=".07" fill="none" stroke-linecap="round" opacity=".22"/>`;
    case "crop": {
      // The hairline over the forehead takes only 0.4 of the side shift, so it moves less than the
      // temples.
      const edge = `M${-0.75 + s}.06C${-0.84 + s}-.5-.7-1.08 0-1.08C.7-1.08 ${0.84 + s}-.5 ${0.75 + s}.06L${0.68 + s}.04C${0.67 + s}-.2 ${0.66 + s}-.34 ${0.56 + s}-.42L${0.5 + s * 0.4}-.6Q${s * 0.4}-.7 ${-0.5 + s * 0.4}-.6L${-0.56 + s}-.42C${-0.66 + s}-.34 ${-0.67 + s}-.2 ${-0.68 + s} .04Z`;
      return `${round(edge, hair)}${strand("M-.4-.82Q-.1-.96 .25-.92", shine, 0.05, 0.35)}`;
    }
    case "short":
      return `${round(`M${-0.76 + s}.04C${-0.94 + s}-.8-.62-1.2 .02-1.2C.66-1.2 ${0.94 + s}-.8 ${0.76 + s}.04C${0.73 + s}-.16 ${0.7 + s}-.34 ${0.58 + s}-.5C.3-.44-.12-.48 ${part - 0.16}-.72C${part - 0.26}-.55 ${-0.6 + s}-.42 ${-0.66 + s}-.3C${-0.7 + s}-.2 ${-0.73 + s}-.08 ${-0.76 + s}.04Z`, hair)}${strand(`M${part - 0.14}-.76C${part + 0.1}-1.05 .42-1.02 .62-.66`, deep)}${strand("M-.1-1.12Q.3-1.14 .55-.86", shine, 0.05, 0.45)}`;
    case "swept":
      return `${round(`M${-0.76 + s}.04C-.96-.7-.84-.98-.6-1.08C-.2-1.28 .6-1.27 .8-.96C.94-.7 ${0.82 + s}-.3 ${0.76 + s}.04C${0.73 + s}-.2 ${0.68 + s}-.36 ${0.6 + s}-.52C.2-.78-.3-.78 ${-0.6 + s}-.5C${-0.68 + s}-.34 ${-0.72 + s}-.14 ${-0.76 + s}.04Z`, hair)}${strand("M-.56-.62C-.4-.98 .1-1.1 .6-1", deep)}${strand("M-.3-.74C-.1-1.02 .3-1.1 .72-.9", deep)}${strand("M-.5-.96Q-.1-1.16 .4-1.12", shine, 0.05, 0.45)}`;
    case "curly":
      return curls(look, turn);
    case "bun":
    case "ponytail":
      return `${round(`M${-0.76 + s}.02C-.96-1.24 .96-1.24 ${0.76 + s}.02C${0.74 + s}-.2 ${0.66 + s}-.42 ${part + 0.12}-.7C${part - 0.1}-.72 ${-0.66 + s}-.42 ${-0.76 + s}.02Z`, hair)}${strand(`M${part + 0.1}-.72C.3-.95 .5-.8 .7-.3M${part}-.72C-.2-.92-.5-.76-.7-.3`, deep, 0.03)}${strand("M-.46-.66Q-.2-.86 .12-.84", shine, 0.06, 0.45)}`;
    default: {
      // Long and bob share two curtains that differ only in length. Both end higher than the hair
      // behind, whose side locks reach 1.85 and 0.88, so the darker layer shows below them.
      const low = hairStyle === "long" ? 1.5 : 0.72;
      const left = `M${part}-.82C${part - 0.2}-.5 ${-0.72 + s}-.34 ${-0.74 + s}.2C${-0.76 + s} .6 ${-0.82 + s} ${low - 0.2} ${-0.72 + s} ${low}C${-1 + s} ${low + 0.05} ${-1.05 + s} .5 ${-0.94 + s}-.2C-1.02-1.05-.5-1.27 ${part}-1.24Z`;
      // Starts 0.03 left of the parting, where the left curtain begins, so the two overlap and no
      // skin shows through between them.
      const right = `M${part - 0.03}-.84C${part + 0.26}-.62 ${0.7 + s}-.42 ${0.74 + s}.2C${0.76 + s} .6 ${0.84 + s} ${low - 0.2} ${0.72 + s} ${low}C${1 + s} ${low + 0.05} ${1.05 + s} .5 ${0.94 + s}-.2C1.02-1.05 .5-1.27 ${part - 0.03}-1.24Z`;
      return `${round(left, hair)}${round(right, hair)}${strand(`M${part}-1.16C${part - 0.3}-.9 ${-0.84 + s}-.5 ${-0.85 + s}.3M${part}-1.16C${part + 0.3}-.95 ${0.84 + s}-.5 ${0.85 + s}.35`, deep, 0.03)}${strand(`M${part - 0.36}-1.06Q-.74-.84-.84-.44`, shine, 0.07, 0.5)}`;
    }
  }
}

function curls({ hair, female }: Look, turn: number): string {
  const s = -turn * 0.07;
  const ring = (colour: string, size: number, radius: number, y: number, from: number, to: number) =>
    Array.from({ length: 15 }, (_, i) => {
      // `from` and `to` count half turns. As y grows downwards, 1 is the left, 1.5 the top and 2
      // the right. Dividing by 14 puts the first and last of the 15 curls exactly on the ends:
      // 0.84 with radius 0.98 and y -0.12 starts at about (-0.86, 0.35), beside the cheek.
      const angle = Math.PI * (from + ((to - from) * i) / 14);
      // Sines of the index make the ring uneven without chance, so the same look and turn give the
      // same curls.
      const wobble = 1 + 0.05 * Math.sin(i * 2.4);
      const [x, up] = [Math.cos(angle) * radius * wobble + s, Math.sin(angle) * radius * wobble + y];
      // Curls get darker towards the right and very slightly lighter towards the left, as if lit
      // from the left.
      return `<circle cx="${x.toFixed(2)}" cy="${up.toFixed(2)}" r="${(size * (0.92 + 0.16 * Math.sin(i * 1.7))).toFixed(2)}" fill="${x > 0 ? darker(colour, x * 0.3) : lighter(colour, -x * 0.06)}"/>`;
    }).join("");
  const shine = `<path d="M-.62-.86Q-.4-1.14-.06-1.16" stroke="${lighter(hair, 0.2)}" stroke-width=".06" fill="none" stroke-linecap="round" stroke-dasharray=".12 .1" opacity=".5"/>`;
  // The darker, wider ring goes first so that the lighter one lies on it. Female curls run below
  // the ring's centre on both sides; the others stop level with it.
  return female
    ? ring(darker(hair, 0.2), 0.27, 0.98, -0.12, 0.84, 2.16) +
        ring(hair, 0.27, 0.78, -0.3, 1.02, 1.98) +
        shine
    : ring(darker(hair, 0.2), 0.17, 0.8, -0.2, 1, 2) + ring(hair, 0.2, 0.64, -0.36, 1.04, 1.96) + shine;
}

export function hairFromBehind(look: Look): string {
  const { hair, hairStyle, skin } = look;
  if (hairStyle === "bald")
    return `<path d="M-.74-.2C-.78-1.2 .78-1.2 .74-.2C.72 .42 .44 .9 0 .9C-.44 .9-.72 .42-.74-.2Z" fill="${skin}"/>`;
  // Where the hair ends; styles not listed end at 0.62. Only long exceeds 1, which sets the lower
  // corners at 0.95 instead of 0.4. The strands stop at 0.8 or 0.85 of this length, so they stay
  // inside the outline.
  const low = { long: 1.9, bob: 0.95, curly: 0.7 }[hairStyle as string] ?? 0.62;
  const strands = `<path d="M-.34-.9C-.56-.4-.5 .2-.4 ${low * 0.8}M.04-.95C.1-.5 .05 .2 .08 ${low * 0.85}M.42-.86C.6-.4 .54 .2 .44 ${low * 0.8}" stroke="${darker(hair, 0.3)}" stroke-width=".045" fill="none" stroke-linecap="round"/>`;
  return `${round(`M-.8-.1C-.94-1.5 .94-1.5 .8-.1C.82 .3 .74 ${low - 0.3} ${low > 1 ? 0.95 : 0.4} ${low}Q0 ${low + 0.12} ${low > 1 ? -0.95 : -0.4} ${low}C-.74 ${low - 0.3}-.82 .3-.8-.1Z`, hair)}${strands}${hairStyle === "bun" ? `<circle cy="-.62" r=".36" fill="${darker(hair, 0.2)}"/>` : ""}`;
}
