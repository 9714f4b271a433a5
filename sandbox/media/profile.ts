import { darker, lighter, mix } from "./colours.ts";
import type { SeenLook } from "./people.ts";
import { round } from "./shading.ts";

/** A head from the side, which looks to the right, or with `side` -1 to the left. */
export function profile(look: SeenLook, side: number): string {
  const { skin, hair, hairStyle, female, beard } = look;
  const [shade, deep] = [darker(skin, 0.2), darker(skin, 0.5)];
  const jaw = female ? 0.84 : 0.92;
  const head = `M-.3-.86C.16-1.02 .56-.78 .6-.36C.61-.26 .58-.2 .59-.12C.6-.04 .76 .14 .79 .23C.8 .3 .68 .31 .66 .34C.65 .38 .72 .43 .72 .48C.71 .52 .67 .52 .67 .54C.69 .57 .71 .6 .69 .64C.66 .68 .66 .72 .67 .78C.66 .92 .5 .98 .3 ${jaw}L-.2 .62C-.62 .3-.72-.62-.3-.86Z`;
  const lips = female ? mix(skin, "#a8323c", 0.55) : mix(skin, "#7a3428", 0.36);
  const brow = mix(darker(hair, 0.2), "#2a1c16", 0.35);
  const low = { long: 1.7, bob: 0.85 }[hairStyle as string] ?? 0.3;
  const cap = `M.62-.48C.5-.6 .3-.62 .12-.46C.02-.3 .04-.12 0 0C-.14-.06-.2 .1-.16 .26C-.2 ${low * 0.7}-.22 ${low - 0.1}-.3 ${low}C-.6 ${low + 0.08}-.86 ${low - 0.1}-.86 ${low * 0.6}C-1.02-.3-.86-1.16-.1-1.2C.4-1.2 .7-.86 .62-.48Z`;
  const curls = Array.from({ length: 12 }, (_, i) => {
    const angle = Math.PI * (0.78 + (i / 11) * 1.1);
    return `<circle cx="${(Math.cos(angle) * 0.78 - 0.1).toFixed(2)}" cy="${(Math.sin(angle) * 0.78 - 0.3).toFixed(2)}" r=".27" fill="${hair}"/>`;
  }).join("");
  const crown = hairStyle === "bald" ? "" : `${round(cap, hair)}${hairStyle === "curly" ? curls : ""}`;
  const tied = /bun|ponytail/.test(hairStyle)
    ? `<path d="M-.8-.5C-1.3-.7-1.4 .1-1.05 ${hairStyle === "bun" ? 0 : 1.1}C-.9 .3-.86 0-.8-.1Z" fill="${darker(hair, 0.25)}"/>`
    : "";
  const full = beard
    ? `<path d="M-.06 .06C-.02 .3 .3 .42 .66 .4L.7 .5L.66 .56L.7 .66L.68 .82C.62 1 .44 1.04 .26 ${jaw + 0.06}L-.2 .66C-.18 .4-.14 .2-.06 .06Z" fill="${darker(mix(hair, skin, 0.12), 0.2)}"/>`
    : "";
  return `<g transform="scale(${side} 1)">${tied}${round(head, skin)}<path d="M-.2 .62L.3 ${jaw}C.5 .98 .62 .92 .66 .82C.4 .8 .1 .6-.06 .2Z" fill="${shade}" opacity=".5"/>${full}
    <path d="M.34-.02Q.44-.12 .56-.06L.55 .02Q.44 .05 .34-.02Z" fill="${look.white}"/><ellipse cx=".505" cy="-.025" rx=".035" ry=".052" fill="${look.eyes}"/><path d="M.31 0Q.42-.15 .58-.07" stroke="${female ? "#1c1414" : deep}" stroke-width=".045" fill="none" stroke-linecap="round"/>
    <path d="M.3-.2Q.42-.3 .58-.22" stroke="${brow}" stroke-width="${female ? 0.045 : 0.07}" fill="none" stroke-linecap="round"/>
    <path d="M.52 .53Q.62 .51 .7 .535" stroke="${lips}" stroke-width=".06" fill="none" stroke-linecap="round"/><path d="M.66 .3Q.6 .26 .6 .32" stroke="${deep}" stroke-width=".025" fill="none" opacity=".7"/>
    <path d="M-.16-.06C-.34-.16-.34 .24-.12 .26C-.02 .16-.04-.02-.16-.06Z" fill="${shade}"/>${crown}<path d="M-.5-1Q-.2-1.1 .1-1.06" stroke="${lighter(hair, 0.16)}" stroke-width=".06" fill="none" stroke-linecap="round" opacity="${hairStyle === "bald" ? 0 : 0.45}"/></g>`;
}
