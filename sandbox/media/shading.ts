import { darker, lighter } from "./colours.ts";

/** A part of a head in one colour. The light falls from the left, as if all of them together were one round thing. */
export function round(path: string, colour: string): string {
  return shaded(path, colour, "head", 'x1="-.95" y1="-.2" x2=".95" y2=".3"');
}

/** The same for a part of the body. */
export function roundBody(path: string, colour: string): string {
  return shaded(path, colour, "body", 'x1="-2.1" y1="2" x2="2.1" y2="3.2"');
}

function shaded(path: string, colour: string, part: string, across: string): string {
  const id = `${part}${colour.slice(1)}`;
  return `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" ${across}><stop stop-color="${lighter(colour, 0.17)}"/><stop offset=".32" stop-color="${colour}"/><stop offset=".5" stop-color="${darker(colour, 0.05)}"/><stop offset="1" stop-color="${darker(colour, 0.46)}"/></linearGradient><path d="${path}" fill="url(#${id})"/>`;
}

/** The outline of such a drawing in one colour. */
export function outline(drawing: string, colour: string): string {
  const shapes =
    drawing.match(/<g [^>]*>|<\/g>|<path d="[^"]*" fill="url[^>]*>|<circle [^>]*r="0?\.[1-9][^>]*>/g) ?? [];
  return shapes.join("").replace(/fill="[^"]*"/g, `fill="${colour}"`);
}

/** What faces are modelled with; once in each drawing. */
export const shades = `<radialGradient id="hollow"><stop stop-color="#2a0d10" stop-opacity=".3"/><stop offset="1" stop-color="#2a0d10" stop-opacity="0"/></radialGradient>
  <radialGradient id="shine"><stop stop-color="#fff0dd" stop-opacity=".15"/><stop offset="1" stop-color="#fff0dd" stop-opacity="0"/></radialGradient>
  <radialGradient id="blush"><stop stop-color="#c2402f" stop-opacity=".18"/><stop offset="1" stop-color="#c2402f" stop-opacity="0"/></radialGradient>`;
