/** The part of a picture that stays, drawn over it as it is shown. All measures are pixels of the screen, from the
 *  picture's corner. */
export interface CropBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Size {
  width: number;
  height: number;
}

/** A corner that is pulled, or the whole box. */
export type Grip = "move" | "nw" | "ne" | "sw" | "se";

export const cropAspectOptions = [
  { label: "Free", value: "free" },
  { label: "16:9", value: "16:9" },
  { label: "4:3", value: "4:3" },
  { label: "1:1", value: "1:1" },
  { label: "9:16", value: "9:16" },
  { label: "2.39:1", value: "2.39:1" },
] as const;

/** How far from a corner a press still takes it. */
export const cropHandleHitRadius = 14;
export const cropHandleSize = 10;

const leastSide = 20;

/** Width to height; null leaves both free. */
export function parseAspectRatio(aspect: string): number | null {
  if (aspect === "free") return null;
  const [width, height] = aspect.split(":");
  const ratio = Number(width || 16) / Number(height || 9);
  return ratio > 0 && Number.isFinite(ratio) ? ratio : null;
}

/** The picture as large as it fits, never larger than it is. */
export function fitted(picture: Size, room: Size): Size {
  const scale = Math.min(1, room.width / picture.width, room.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

export function largestBox(shown: Size, ratio: number | null): CropBox {
  const isWider = ratio !== null && shown.width / shown.height > ratio;
  const width = isWider ? shown.height * ratio : shown.width;
  const height = ratio === null || isWider ? shown.height : shown.width / ratio;
  return { x: (shown.width - width) / 2, y: (shown.height - height) / 2, width, height };
}

/** The box after the pointer has gone so far with a grip. With a ratio the width leads. */
export function pulled(
  grip: Grip,
  from: CropBox,
  by: { x: number; y: number },
  shown: Size,
  ratio: number | null,
): CropBox {
  if (grip === "move") {
    return {
      ...from,
      x: within(from.x + by.x, shown.width - from.width),
      y: within(from.y + by.y, shown.height - from.height),
    };
  }
  const [isTop, isLeft] = [grip.startsWith("n"), grip.endsWith("w")];
  const [right, bottom] = [from.x + from.width, from.y + from.height];
  // The corner across from the pulled one stays where it is.
  const room = {
    width: isLeft ? right : shown.width - from.x,
    height: isTop ? bottom : shown.height - from.y,
  };
  let width = Math.min(Math.max(leastSide, from.width + (isLeft ? -by.x : by.x)), room.width);
  let height = Math.min(Math.max(leastSide, from.height + (isTop ? -by.y : by.y)), room.height);
  if (ratio) {
    width = Math.min(width, room.height * ratio);
    height = width / ratio;
  }
  return { x: isLeft ? right - width : from.x, y: isTop ? bottom - height : from.y, width, height };
}

/** The box in the picture's own pixels. */
export function inPicture(box: CropBox, shown: Size, picture: Size): CropBox {
  const [across, down] = [picture.width / shown.width, picture.height / shown.height];
  return {
    x: Math.round(box.x * across),
    y: Math.round(box.y * down),
    width: Math.max(1, Math.round(box.width * across)),
    height: Math.max(1, Math.round(box.height * down)),
  };
}

function within(value: number, most: number): number {
  return Math.min(Math.max(value, 0), most);
}
