import type { GrabbedFrame } from "../../media/frame-of.ts";

/** A face in a frame, in the frame's pixels. */
export interface FaceBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A frame, and the face that is meant in it. */
export interface FramedFace {
  frame: GrabbedFrame;
  box: FaceBox | null;
}

export type Point = Pick<FaceBox, "x" | "y">;

/** What a drag spans. */
export function spanned(from: Point, to: Point): FaceBox {
  return {
    x: Math.min(from.x, to.x),
    y: Math.min(from.y, to.y),
    w: Math.abs(to.x - from.x),
    h: Math.abs(to.y - from.y),
  };
}

/** The box with some room around it, as far as the frame goes. `share` is of its shorter side. */
export function withRoom(box: FaceBox, share: number, frame: { width: number; height: number }): FaceBox {
  const room = share * Math.min(box.w, box.h);
  const x = Math.max(0, box.x - room);
  const y = Math.max(0, box.y - room);
  return {
    x,
    y,
    w: Math.min(frame.width - x, box.w + 2 * room),
    h: Math.min(frame.height - y, box.h + 2 * room),
  };
}

/** Draws a part of a frame on a canvas, as large as the canvas is. */
export async function drawPart(canvas: HTMLCanvasElement, frame: GrabbedFrame, part: FaceBox): Promise<void> {
  const picture = new Image();
  picture.src = addressOf(frame);
  await picture.decode();
  const { x, y, w, h } = part;
  canvas.getContext("2d")!.drawImage(picture, x, y, w, h, 0, 0, canvas.width, canvas.height);
}

/** The face with a little of what is around it, as base64 JPEG. */
export async function cutOutFace(frame: GrabbedFrame, box: FaceBox): Promise<string> {
  const part = withRoom(box, 0.2, frame);
  const canvas = document.createElement("canvas");
  canvas.width = Math.round(part.w);
  canvas.height = Math.round(part.h);
  await drawPart(canvas, frame, part);
  return canvas.toDataURL("image/jpeg", 0.95).split(",")[1]!;
}

export function addressOf({ imageData }: GrabbedFrame): string {
  return `data:image/jpeg;base64,${imageData}`;
}
