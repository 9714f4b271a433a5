import { brightness, darker, lighter, mix } from "./colours.ts";
import type { Look } from "./looks.ts";
import { roundBody } from "./shading.ts";

/** Neck, shoulders, chest and arms, whose hands are in the pockets. The head sits at the origin; the hips lie at 6.2. */
export function chest(look: Look, turn: number, fromBehind: boolean): string {
  const { skin, female, clothes, garment } = look;
  const shade = darker(clothes, 0.3);
  const light = lighter(clothes, 0.12);
  const under = mix(clothes, brightness(clothes) < 110 ? "#efe6d6" : "#2a2f3c", 0.7);
  const neck = female ? 0.34 : 0.45;
  // Of a turned body one sees less of the far shoulder.
  const [left, right] = [-1, 1].map(
    (side) => side * (female ? 1.58 : 1.9) * (1 - Math.max(0, side * turn) * 0.42),
  ) as [number, number];
  const mid = turn * 0.62;
  const waist = 0.8;
  const body = `M${-neck - 0.04} 1.05C${-neck - 0.1} 1.42 ${left + 0.75} 1.46 ${left + 0.4} 1.66L${left + 0.36} 3C${left * waist - 0.06} 3.8 ${left * waist} 4.3 ${left * waist} 4.8C${left * waist} 5.3 ${left * 0.78} 5.8 ${left * 0.78} 6.3H${right * 0.78}C${right * 0.78} 5.8 ${right * waist} 5.3 ${right * waist} 4.8C${right * waist} 4.3 ${right * waist + 0.06} 3.8 ${right - 0.36} 3L${right - 0.4} 1.66C${right - 0.75} 1.46 ${neck + 0.1} 1.42 ${neck + 0.04} 1.05C${neck - 0.05} 1.6 ${-neck + 0.05} 1.6 ${-neck - 0.04} 1.05Z`;
  const throat = `${roundBody(`M${-neck} .45L${-neck - 0.08} 1.5C${-neck + 0.1} 1.95 ${neck - 0.1} 1.95 ${neck + 0.08} 1.5L${neck} .45Z`, darker(skin, 0.08))}<path d="M${-neck} .5L${-neck} 1C${-neck + 0.2} 1.34 ${neck - 0.1} 1.36 ${neck} 1.04L${neck} .5Z" fill="${darker(skin, 0.5)}" opacity=".5"/>`;
  // The far arm is half hidden, the near one lies on the body.
  const arms = [left, right]
    .toSorted((one, other) => Math.abs(one) - Math.abs(other))
    .map((at) => arm(at, female ? 0.72 : 0.86, clothes, shade))
    .join("");
  const cloth = roundBody(body, clothes);
  if (fromBehind)
    return `${throat}${cloth}${arms}<path d="M${-neck - 0.12} 1.3Q0 1.56 ${neck + 0.12} 1.3" stroke="${light}" stroke-width=".1" fill="none"/>`;
  const front = fronts[garment]({ neck, mid, light, shade, under, clothes, skin });
  return `${throat}${cloth}${front}${arms}`;
}

function arm(at: number, wide: number, clothes: string, shade: string): string {
  const side = Math.sign(at);
  const x = (inwards: number) => (at - side * inwards).toFixed(2);
  const sleeve = `M${x(0.62)} 1.58C${x(0.2)} 1.64 ${x(0.02)} 1.95 ${x(-0.04)} 2.4C${x(-0.1)} 3.1 ${x(-0.26)} 3.9 ${x(-0.24)} 4.5C${x(-0.2)} 5.1 ${x(0.2)} 5.7 ${x(0.5)} 6.15L${x(wide + 0.26)} 5.75C${x(wide - 0.16)} 5.2 ${x(wide - 0.36)} 4.8 ${x(wide - 0.3)} 4.3C${x(wide - 0.24)} 3.8 ${x(wide - 0.06)} 3.4 ${x(wide - 0.04)} 2.9C${x(wide)} 2.3 ${x(wide)} 1.8 ${x(0.62)} 1.58Z`;
  const folds = `<path d="M${x(wide - 0.06)} 2.7C${x(wide - 0.02)} 3.2 ${x(wide - 0.26)} 3.8 ${x(wide - 0.3)} 4.3M${x(wide - 0.3)} 4.3Q${x(0.2)} 4.5 ${x(0)} 4.34M${x(wide - 0.28)} 4.5Q${x(0.3)} 4.76 ${x(0.08)} 4.7" stroke="${shade}" stroke-width=".05" fill="none" stroke-linecap="round" opacity=".8"/>`;
  return roundBody(sleeve, clothes) + folds;
}

interface Front {
  neck: number;
  /** Where the front closes. */
  mid: number;
  light: string;
  shade: string;
  under: string;
  clothes: string;
  skin: string;
}

const fronts: Record<Look["garment"], (front: Front) => string> = {
  coat: (front) => {
    const { mid, shade, light, clothes } = front;
    const buttons = [3.85, 4.75].map(
      (y) =>
        `<circle cx="${mid - 0.26}" cy="${y}" r=".075" fill="${darker(shade, 0.3)}"/><circle cx="${mid + 0.2}" cy="${y}" r=".075" fill="${darker(shade, 0.3)}"/>`,
    );
    return `${shirtBehind(front, 3.3)}${scarf(front)}${lapel(front, -1, light, 3.4, 0.78)}${lapel(front, 1, mix(clothes, shade, 0.25), 3.4, 0.78)}<path d="M${mid + 0.02} 3.4V6.3" stroke="${shade}" stroke-width=".05"/>${buttons.join("")}`;
  },
  jacket: (front) => {
    const { mid, shade, light, clothes } = front;
    return `${shirtBehind(front, 4.6)}${opened(front)}${shirtCollar(front, front.under)}${lapel(front, -1, light, 4.6, 0.6)}${lapel(front, 1, mix(clothes, shade, 0.25), 4.6, 0.6)}<path d="M${mid} 4.6L${mid + 0.1} 6.3" stroke="${shade}" stroke-width=".05"/><circle cx="${mid - 0.12}" cy="4.75" r=".07" fill="${darker(shade, 0.3)}"/><path d="M${mid + 0.5} 3.2L${mid + 0.86} 3.12" stroke="${shade}" stroke-width=".06"/>`;
  },
  shirt: (front) => {
    const { mid, shade, light, clothes } = front;
    const buttons = [2.75, 3.5, 4.25, 5].map(
      (y) => `<circle cx="${mid * 0.95 + 0.09}" cy="${y}" r=".045" fill="${lighter(light, 0.3)}"/>`,
    );
    return `${opened(front)}${shirtCollar(front, clothes)}<path d="M${mid * 0.6} 2.1Q${mid} 3 ${mid} 6.3" stroke="${shade}" stroke-width=".04" fill="none"/>${buttons.join("")}`;
  },
  dress: ({ light, skin, mid }) =>
    `<path d="M-.76 1.5C${mid - 0.55} 2.5 ${mid + 0.55} 2.5 .76 1.5C.5 1.36 .42 1.36 .35 1.1L-.35 1.1C-.42 1.36-.5 1.36-.76 1.5Z" fill="${skin}"/><path d="M-.52 1.72Q-.26 1.84-.08 1.8M.52 1.72Q.26 1.84 .08 1.8" stroke="${darker(skin, 0.3)}" stroke-width=".028" fill="none" stroke-linecap="round" opacity=".6"/><path d="M-.76 1.5C${mid - 0.55} 2.5 ${mid + 0.55} 2.5 .76 1.5" stroke="${light}" stroke-width=".06" fill="none"/>`,
  rollneck: ({ neck, light, shade }) =>
    `${roundBody(`M${-neck - 0.05} .92Q0 1.18 ${neck + 0.05} .92L${neck + 0.12} 1.46Q0 1.78 ${-neck - 0.12} 1.46Z`, light)}<path d="M${-neck - 0.12} 1.46Q0 1.78 ${neck + 0.12} 1.46M${-neck - 0.06} 1.2Q0 1.46 ${neck + 0.06} 1.2" stroke="${shade}" stroke-width=".035" fill="none"/>`,
  sweater: ({ neck, light, shade }) =>
    `<path d="M${-neck - 0.12} 1.26C${-neck} 1.84 ${neck} 1.84 ${neck + 0.12} 1.26" stroke="${light}" stroke-width=".14" fill="none"/><path d="M${-neck - 0.18} 1.34C${-neck} 1.96 ${neck} 1.96 ${neck + 0.18} 1.34" stroke="${shade}" stroke-width=".03" fill="none"/>`,
};

function shirtBehind({ neck, mid, under }: Front, low: number): string {
  return `<path d="M${-neck} 1.26C-.2 1.66 .2 1.66 ${neck} 1.26L${neck + 0.3} 1.8L${mid} ${low}L${-neck - 0.3} 1.8Z" fill="${under}"/>`;
}

/** The upper button is open. */
function opened({ neck, mid, skin }: Front): string {
  return `<path d="M${-neck} 1.1L${-neck - 0.06} 1.4L${mid * 0.65} 2.2L${neck + 0.06} 1.4L${neck} 1.1Z" fill="${darker(skin, 0.14)}"/><path d="M${-neck} 1L${-neck - 0.02} 1.24Q0 1.5 ${neck + 0.02} 1.24L${neck} 1Z" fill="${darker(skin, 0.5)}" opacity=".4"/>`;
}

function scarf({ neck, mid, under }: Front): string {
  return roundBody(
    `M${-neck - 0.12} 1.14Q0 1.5 ${neck + 0.12} 1.14L${neck + 0.16} 1.56Q${mid * 0.5} 2.02 ${-neck - 0.16} 1.56Z`,
    mix(under, "#8a4a3a", 0.22),
  );
}

function shirtCollar({ neck, mid }: Front, colour: string): string {
  const bright = lighter(colour, 0.16);
  const flap = (side: number) =>
    `M${side * neck} 1L${side * (neck + 0.14)} 1.48L${side * 0.36 + mid * 0.7} 2.06L${side * 0.13 + mid * 0.6} 1.8Z`;
  return `<path d="${flap(-1)}" fill="${bright}"/><path d="${flap(1)}" fill="${darker(bright, 0.14)}"/>`;
}

function lapel({ neck, mid }: Front, side: number, colour: string, low: number, wide: number): string {
  const x = (out: number, turned: number) => (side * out + mid * turned).toFixed(2);
  return `<path d="M${x(neck + 0.02, 0)} 1.04L${x(neck + wide * 0.55, 0)} 1.5L${x(neck + wide, 0.7)} 2.16L${x(neck + wide * 0.7, 0.7)} 2.3L${x(neck + wide * 0.8, 0.8)} 2.5L${x(0.02, 1)} ${low}L${x(neck + 0.1, 0.3)} 1.7Z" fill="${colour}"/><path d="M${x(neck + wide * 0.8, 0.8)} 2.5L${x(0.02, 1)} ${low}" stroke="#000000" stroke-width=".05" opacity=".25"/>`;
}

/** What is seen of somebody below the chest, down to the ground at 12. */
export function legs(look: Look): string {
  const { clothes, garment, female, skin } = look;
  const shade = darker(clothes, 0.3);
  const trousers = mix(clothes, brightness(clothes) < 90 ? "#6d6a66" : "#23262f", 0.78);
  const hip = female ? 1.14 : 1.28;
  const bare = garment === "dress";
  const leg = (side: number) =>
    bare
      ? roundBody(
          `M${side * 0.78} 7.5C${side * 0.82} 9 ${side * 0.66} 9.6 ${side * 0.62} 11.6L${side * 0.3} 11.6C${side * 0.24} 9.8 ${side * 0.14} 9 ${side * 0.12} 7.5Z`,
          skin,
        )
      : roundBody(
          `M${side * hip} 5.7C${side * (hip + 0.03)} 8 ${side * 0.98} 9.6 ${side * 0.94} 11.65L${side * 0.3} 11.65C${side * 0.26} 9.6 ${side * 0.12} 8 0 7.1L0 5.7Z`,
          side > 0 ? darker(trousers, 0.16) : trousers,
        );
  const shoe = (side: number) =>
    `<path d="M${side * 0.28} 11.5L${side * 0.26} 12H${side * 1.2}C${side * 1.18} 11.78 ${side * 0.98} 11.66 ${side * 0.88} 11.5Z" fill="#1d1917"/>`;
  const skirt = {
    coat: `${roundBody("M-1.26 5.6L-1.5 9Q0 9.25 1.5 9L1.26 5.6Z", clothes)}<path d="M.04 5.6V9.14" stroke="${shade}" stroke-width=".05"/>`,
    dress: roundBody("M-1.1 5.4C-1.3 6.6-1.7 7.8-1.8 9Q0 9.4 1.8 9C1.7 7.8 1.3 6.6 1.1 5.4Z", clothes),
  }[garment as string];
  return `<ellipse cy="12" rx="2" ry=".2" fill="#000000" opacity=".32"/>${[-1, 1].map((side) => leg(side) + shoe(side)).join("")}${skirt ?? ""}`;
}
