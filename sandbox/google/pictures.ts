import { randomInt } from "node:crypto";
import { openAlbum } from "../media/album.ts";
import { makePicture } from "../media/picture.ts";
import type { Sandbox } from "../service.ts";
import type { Question } from "./question.ts";

/** Where no shape is asked for, the picture models choose one: upright for people, wide for places. */
export async function answerWithPicture({ said, pictures, config }: Question, sandbox: Sandbox) {
  const { aspectRatio } = Object(config.imageConfig) as { aspectRatio?: string };
  const [wide = 0, high = 0] = aspectRatio?.split(":").map(Number) ?? [];
  const upright = aspectRatio
    ? high > wide
    : /headshot|portrait|head and shoulders|full-?body|head to toe|actor|face/i.test(said);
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
