import { randomInt } from "node:crypto";
import { openAlbum } from "../media/album.ts";
import { makePicture } from "../media/picture.ts";
import type { Sandbox } from "../service.ts";
import type { Question } from "./question.ts";

/** The picture models choose the shape themselves: upright for people, wide for places. */
export async function answerWithPicture({ said, pictures }: Question, sandbox: Sandbox) {
  const upright = /headshot|portrait|head and shoulders|full-?body|head to toe|actor|face/i.test(said);
  const order = {
    prompt: said,
    ...(upright ? { width: 896, height: 1152 } : { width: 1344, height: 768 }),
    seed: randomInt(1_000_000),
    references: pictures,
    format: "png" as const,
  };
  const picture = await makePicture(order, openAlbum(sandbox.folder));
  return { mimeType: "image/png", data: picture.toString("base64") };
}
