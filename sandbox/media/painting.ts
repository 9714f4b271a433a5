import sharp, { type Sharp } from "sharp";
import { darker, lighter } from "./colours.ts";
import type { Dice } from "./dice.ts";
import type { Look } from "./looks.ts";
import { bust, figure, type Pose } from "./people.ts";
import { drawPlace, type Place } from "./places.ts";

/** How near the camera is. "place" shows nobody. */
export type Framing = "face" | "waist" | "full" | "wide" | "place";

/** A place to draw, a picture of one, or nothing but a studio's backdrop. */
export type Scenery = Place | Uint8Array | "studio";

export interface Painting {
  width: number;
  height: number;
  dice: Dice;
  place: Scenery;
  people: Look[];
  framing: Framing;
  pose?: Pose;
}

/** Bare colours, which need no decoding before the next step. */
export interface Layer {
  input: Buffer;
  raw: { width: number; height: number; channels: 3 | 4 };
}

/** People in a place, in exactly this size. */
export async function paint(painting: Painting): Promise<Layer> {
  const { width, height, dice, place, people, framing, pose = {} } = painting;
  const near = framing === "face" || framing === "waist";
  // A near lens leaves the place behind people out of focus: it is drawn small and enlarged.
  const share = near && place !== "studio" && people.length > 0 ? 1 / 9 : 1;
  const behind =
    place instanceof Uint8Array
      ? sharp(place)
      : sharp(
          svg(
            width,
            height,
            place === "studio" ? studio(dice, width, height) : drawPlace(place, width, height),
            share,
          ),
        );
  const small = behind
    .resize(Math.ceil(width * share), Math.ceil(height * share), { fit: "cover" })
    .removeAlpha();
  const backdrop = share === 1 ? small : await enlarged(small, width, height);
  const front = svg(
    width,
    height,
    `${stand(people, framing, pose, dice, width, height)}${vignette(width, height)}`,
  );
  return layer(backdrop.composite([{ input: front }]).removeAlpha());
}

export async function layer(picture: Sharp): Promise<Layer> {
  const { data, info } = await picture.toColourspace("srgb").raw().toBuffer({ resolveWithObject: true });
  return { input: data, raw: { width: info.width, height: info.height, channels: info.channels as 3 | 4 } };
}

async function enlarged(picture: Sharp, width: number, height: number): Promise<Sharp> {
  const { input, raw } = await layer(picture.blur(0.8));
  return sharp(input, { raw }).resize(width, height, { fit: "fill" });
}

export function svg(width: number, height: number, content: string, scale = 1): Buffer {
  const size = `width="${Math.ceil(width * scale)}" height="${Math.ceil(height * scale)}"`;
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width} ${height}" preserveAspectRatio="none">${content}</svg>`,
  );
}

function studio(dice: Dice, width: number, height: number): string {
  const colour = dice.pick(["#8d949c", "#a39a8e", "#7f8d92", "#9a8f99", "#86927f"]);
  return `<radialGradient id="backdrop" cy=".38" r=".8"><stop stop-color="${lighter(colour, 0.28)}"/><stop offset="1" stop-color="${darker(colour, 0.35)}"/></radialGradient><rect width="${width}" height="${height}" fill="url(#backdrop)"/>`;
}

function vignette(width: number, height: number): string {
  return `<radialGradient id="edge" r=".78"><stop offset=".62" stop-opacity="0"/><stop offset="1" stop-opacity=".42"/></radialGradient><rect width="${width}" height="${height}" fill="url(#edge)"/>`;
}

/** Puts people side by side and lets two of them look at each other. */
function stand(
  people: Look[],
  framing: Framing,
  pose: Pose,
  dice: Dice,
  width: number,
  height: number,
): string {
  if (framing === "place" || people.length === 0) return "";
  const shown = people.slice(0, framing === "face" ? 2 : 5);
  const wide = width / height;
  const room = Math.min(1, (wide * 1.5) / shown.length);
  const alone = shown.length === 1;
  const centre = alone && wide > 1.2 && framing !== "full" && !pose.turn ? dice.pick([0.36, 0.5, 0.64]) : 0.5;
  const step = Math.min(0.34, 0.86 / shown.length);
  return shown
    .map((look, i) => {
      const place = i - (shown.length - 1) / 2;
      const x = width * (centre + place * step);
      const towards: Pose = alone ? pose : { turn: -Math.sign(place) * 0.42, ...pose };
      if (framing === "full") return figure(look, x, height * 0.97, height * 0.9 * room, towards);
      if (framing === "wide")
        return figure(look, x, height * (0.93 + 0.03 * (i % 2)), height * 0.5 * room, towards);
      const unit = Math.min(
        height * (framing === "face" ? 0.235 : 0.15),
        (width * step * (alone ? 2 : 1)) / 3.6,
      );
      const top = framing === "face" ? height * 0.44 : height * 0.4;
      return bust(look, x, Math.max(top, height - 4.8 * unit), unit, towards);
    })
    .join("");
}
