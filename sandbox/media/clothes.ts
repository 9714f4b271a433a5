import { brightness, darker, lighter, mix } from "./colours.ts";
import type { Look } from "./looks.ts";

/** Neck, shoulders and chest, down to five heads below the face. The head sits at the origin. */
export function chest(look: Look, turn: number, fromBehind: boolean): string {
  const { skin, female, clothes, garment } = look;
  const shade = darker(clothes, 0.26);
  const light = lighter(clothes, 0.13);
  const under = mix(clothes, brightness(clothes) < 110 ? "#efe6d6" : "#2a2f3c", 0.7);
  const neck = female ? 0.27 : 0.37;
  // Of a turned body one sees less of the far shoulder.
  const [left, right] = [-1, 1].map(
    (side) => side * (female ? 1.42 : 1.72) * (1 - Math.max(0, side * turn) * 0.3),
  ) as [number, number];
  const mid = turn * 0.28;
  // The hands are in the pockets.
  const body = `M${-neck - 0.05} 1.2C${-neck - 0.2} 1.5 ${left + 0.3} 1.56 ${left + 0.05} 1.98C${left - 0.12} 2.4 ${left - 0.2} 3.6 ${left - 0.16} 4.4C${left - 0.1} 5.2 ${left + 0.3} 5.9 ${left + 0.5} 6.2L${right - 0.5} 6.2C${right - 0.3} 5.9 ${right + 0.1} 5.2 ${right + 0.16} 4.4C${right + 0.2} 3.6 ${right + 0.12} 2.4 ${right - 0.05} 1.98C${right - 0.3} 1.56 ${neck + 0.2} 1.5 ${neck + 0.05} 1.2C${neck - 0.05} 1.62 ${-neck + 0.05} 1.62 ${-neck - 0.05} 1.2Z`;
  const arms = `<path d="M${left + 0.42} 2.9C${left + 0.36} 3.6 ${left + 0.34} 4.2 ${left + 0.42} 4.7C${left + 0.5} 5.1 ${left + 0.7} 5.5 ${left + 0.86} 5.7M${right - 0.42} 2.9C${right - 0.36} 3.6 ${right - 0.34} 4.2 ${right - 0.42} 4.7C${right - 0.5} 5.1 ${right - 0.7} 5.5 ${right - 0.86} 5.7" stroke="${shade}" stroke-width=".06" fill="none" stroke-linecap="round" opacity=".85"/>`;
  const fall = `<path d="M${neck + 0.05} 1.2C${neck + 0.2} 1.5 ${right - 0.3} 1.56 ${right - 0.05} 1.98C${right + 0.12} 2.4 ${right + 0.2} 3.6 ${right + 0.16} 4.4C${right + 0.1} 5.2 ${right - 0.3} 5.9 ${right - 0.5} 6.2L${mid + 0.5} 6.2C${mid + 0.8} 4.4 ${mid + 0.95} 2.6 ${neck + 0.05} 1.2Z" fill="${shade}" opacity=".5"/>`;
  const throat = `<path d="M${-neck} .5L${-neck - 0.06} 1.4C${-neck + 0.05} 1.8 ${neck - 0.05} 1.8 ${neck + 0.06} 1.4L${neck} .5Z" fill="${darker(skin, 0.12)}"/><path d="M${-neck} .5L${-neck} .98C${-neck + 0.2} 1.28 ${neck - 0.1} 1.3 ${neck} 1.02L${neck} .5Z" fill="${darker(skin, 0.36)}" opacity=".75"/>`;
  const cloth = `<path d="${body}" fill="${clothes}"/>${arms}${fall}`;
  if (fromBehind)
    return `${throat}${cloth}<path d="M${-neck - 0.12} 1.3Q0 1.56 ${neck + 0.12} 1.3" stroke="${light}" stroke-width=".1" fill="none"/>`;
  const collarbone = `<path d="M-.5 1.74Q-.25 1.84-.08 1.8M.5 1.74Q.25 1.84 .08 1.8" stroke="${darker(skin, 0.3)}" stroke-width=".025" fill="none" stroke-linecap="round" opacity=".6"/>`;
  const lapel = (side: number, colour: string, low: number, wide: number) =>
    `<path d="M${side * (neck + 0.03)} 1.14L${side * (neck + wide * 0.7)} 1.46L${side * (neck + wide) + mid} 2.1L${side * (neck + wide * 0.55) + mid} 2.16L${mid + side * 0.03} ${low}L${side * (neck - 0.04)} 1.4Z" fill="${colour}"/>`;
  const inside = (low: number) =>
    `<path d="M${-neck - 0.02} 1.24C-.2 1.6 .2 1.6 ${neck + 0.02} 1.24L${neck + 0.1} 1.7L${mid} ${low}L${-neck - 0.1} 1.7Z" fill="${under}"/>`;
  const shirtCollar = `<path d="M${-neck - 0.04} 1.1L${-neck - 0.1} 1.5L${-0.1 + mid * 0.4} 1.86L${mid * 0.4} 1.58ZM${neck + 0.04} 1.1L${neck + 0.1} 1.5L${0.1 + mid * 0.4} 1.86L${mid * 0.4} 1.58Z" fill="${lighter(garment === "shirt" ? clothes : under, 0.16)}"/>`;
  switch (garment) {
    case "coat":
      return `${throat}${cloth}${inside(3)}${lapel(-1, light, 3.2, 0.66)}${lapel(1, mix(clothes, shade, 0.3), 3.2, 0.66)}<path d="M${mid} 3.2L${mid} 6.2" stroke="${shade}" stroke-width=".05"/><circle cx="${mid - 0.2}" cy="3.7" r=".07" fill="${shade}"/><circle cx="${mid - 0.2}" cy="4.6" r=".07" fill="${shade}"/>`;
    case "jacket":
      return `${throat}${cloth}${inside(6.2)}<path d="M${-neck - 0.06} 1.12L${-neck - 0.3} 1.6L${mid - 0.2} 2.3L${mid - 0.34} 6.2L${mid - 0.6} 6.2L${mid - 0.5} 2.4ZM${neck + 0.06} 1.12L${neck + 0.3} 1.6L${mid + 0.2} 2.3L${mid + 0.34} 6.2L${mid + 0.6} 6.2L${mid + 0.5} 2.4Z" fill="${light}"/><path d="M${mid - 1.05} 3.1H${mid - 0.62}M${mid + 0.62} 3.1H${mid + 1.05}" stroke="${shade}" stroke-width=".05"/>`;
    case "shirt":
      return `${throat}${cloth}<path d="M${-neck - 0.02} 1.3L${mid * 0.4} 2.05L${neck + 0.02} 1.3Z" fill="${darker(skin, 0.12)}"/>${shirtCollar}<path d="M${mid * 0.5} 1.95L${mid} 6.2" stroke="${shade}" stroke-width=".035"/>${[2.5, 3.2, 3.9].map((y) => `<circle cx="${mid * 0.8 + 0.08}" cy="${y}" r=".04" fill="${light}"/>`).join("")}`;
    case "dress":
      return `${throat}${cloth}<path d="M-.72 1.5C-.58 2.35 .58 2.35 .72 1.5C.5 1.34 .36 1.36 .3 1.2L-.3 1.2C-.36 1.36-.5 1.34-.72 1.5Z" fill="${skin}"/>${collarbone}<path d="M-.72 1.5C-.58 2.35 .58 2.35 .72 1.5" stroke="${light}" stroke-width=".05" fill="none"/>`;
    case "rollneck":
      return `<path d="M${-neck} .5H${neck}V1.3H${-neck}Z" fill="${darker(skin, 0.3)}"/>${cloth}<path d="M${-neck - 0.05} .98Q0 1.2 ${neck + 0.05} .98L${neck + 0.1} 1.42Q0 1.7 ${-neck - 0.1} 1.42Z" fill="${light}"/><path d="M${-neck - 0.1} 1.42Q0 1.7 ${neck + 0.1} 1.42" stroke="${shade}" stroke-width=".03" fill="none"/>`;
    default:
      return `${throat}${cloth}<path d="M${-neck - 0.13} 1.24C${-neck} 1.8 ${neck} 1.8 ${neck + 0.13} 1.24" stroke="${light}" stroke-width=".12" fill="none"/>`;
  }
}

/** What is seen of somebody below the chest, down to the ground at 12. */
export function legs(look: Look): string {
  const { clothes, garment, female, skin } = look;
  const shade = darker(clothes, 0.26);
  const trousers = mix(clothes, brightness(clothes) < 90 ? "#6d6a66" : "#23262f", 0.78);
  const shoes = "#1d1917";
  const hip = female ? 1.02 : 1.08;
  const bare = garment === "dress";
  const leg = (side: number) =>
    bare
      ? `<path d="M${side * 0.78} 7.5C${side * 0.82} 9 ${side * 0.66} 9.6 ${side * 0.62} 11.6L${side * 0.3} 11.6C${side * 0.24} 9.8 ${side * 0.14} 9 ${side * 0.12} 7.5Z" fill="${skin}"/>`
      : `<path d="M${side * hip} 5.4C${side * (hip + 0.04)} 8 ${side * 0.9} 9.6 ${side * 0.88} 11.65L${side * 0.26} 11.65C${side * 0.22} 9.6 ${side * 0.1} 8 0 6.9L0 5.4Z" fill="${side > 0 ? darker(trousers, 0.16) : trousers}"/>`;
  const shoe = (side: number) =>
    `<path d="M${side * 0.26} 11.5L${side * 0.24} 12H${side * 1.12}C${side * 1.1} 11.78 ${side * 0.9} 11.66 ${side * 0.8} 11.5Z" fill="${shoes}"/>`;
  const skirt = {
    coat: `<path d="M-1.22 5.4L-1.42 8.7Q0 8.95 1.42 8.7L1.22 5.4Z" fill="${clothes}"/><path d="M.5 5.4L.62 8.84L1.42 8.7L1.22 5.4Z" fill="${shade}" opacity=".5"/><path d="M0 5.4V8.85" stroke="${shade}" stroke-width=".05"/>`,
    dress: `<path d="M-1.1 5.2C-1.3 6.4-1.7 7.6-1.8 8.8Q0 9.2 1.8 8.8C1.7 7.6 1.3 6.4 1.1 5.2Z" fill="${clothes}"/><path d="M.4 5.2C.6 6.4 .8 7.8 .8 9L1.8 8.8C1.7 7.6 1.3 6.4 1.1 5.2Z" fill="${shade}" opacity=".5"/>`,
  }[garment as string];
  return `<ellipse cy="12" rx="2" ry=".2" fill="#000000" opacity=".32"/>${[-1, 1].map((side) => leg(side) + shoe(side)).join("")}${skirt ?? ""}`;
}
