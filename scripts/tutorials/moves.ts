import type { Rect } from "./picture.ts";

/** Something that doesn't jump, but goes to where it is sent. Times are seconds of the film. */
export function moving<Value extends object>(start: Value, mix = between<Value>) {
  let [from, to, begin, length] = [start, start, 0, 0];
  const at = (time: number) => {
    const part = length > 0 ? Math.min(1, (time - begin) / length) : 1;
    return part === 1 ? to : mix(from, to, eased(part));
  };
  return {
    at,
    /** Where it will be in the end, and how long it goes there yet. */
    end: () => to,
    left: (time: number) => Math.max(0, begin + length - time),
    go(next: Value, time: number, seconds: number) {
      [from, to, begin, length] = [at(time), next, time, seconds];
    },
  };
}

const eased = (part: number) => (part < 0.5 ? 4 * part ** 3 : 1 - (2 - 2 * part) ** 3 / 2);

function between<Value extends object>(from: Value, to: Value, part: number): Value {
  const mixed = Object.entries(from).map(([key, value]) => {
    return [key, value + ((to[key as keyof Value] as number) - value) * part];
  });
  return Object.fromEntries(mixed) as Value;
}

/** How much of the window around a thing is seen. */
export interface Part {
  width?: number;
  /** As much as there is room for, if nothing else is said. */
  height?: number;
  /** Where the thing stands in it. */
  side?: "left" | "middle" | "right";
  /** The thing alone, with so much around it. */
  around?: number;
}

/** What there is room for below the words. */
const upright = 688 / 932;

export function partAround(box: Rect, { width, height, side = "middle", around }: Part, whole: Rect): Rect {
  const wide = Math.min(around === undefined ? (width ?? 400) : box.width + 2 * around, whole.width);
  const wanted = around === undefined ? (height ?? wide / upright) : box.height + 2 * around;
  const high = Math.min(wanted, wide / upright, whole.height);
  const left = {
    left: box.x - 16,
    middle: box.x + (box.width - wide) / 2,
    right: box.x + box.width + 16 - wide,
  };
  return inside({ x: left[side], y: box.y + (box.height - high) / 2, width: wide, height: high }, whole);
}

/** On a long way one sees more of the window, to know where one goes. */
export function travel(from: Rect, to: Rect, part: number, whole: Rect): Rect {
  const there = between(from, to, part);
  const way = Math.hypot(to.x - from.x, to.y - from.y);
  const more = 1 + (Math.sin(Math.PI * part) * Math.max(0, way - 250)) / 900;
  const width = Math.min(there.width * more, whole.width);
  const height = Math.min(there.height * more, whole.height);
  const x = there.x - (width - there.width) / 2;
  const y = there.y - (height - there.height) / 2;
  return inside({ x, y, width, height }, whole);
}

function inside({ x, y, width, height }: Rect, whole: Rect): Rect {
  return {
    x: Math.min(Math.max(0, x), whole.width - width),
    y: Math.min(Math.max(0, y), whole.height - height),
    width,
    height,
  };
}

export const holds = (whole: Rect, part: Rect) =>
  part.x >= whole.x &&
  part.y >= whole.y &&
  part.x + part.width <= whole.x + whole.width &&
  part.y + part.height <= whole.y + whole.height;
