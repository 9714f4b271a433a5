import type { OrderKinds } from "../../../common/orders.ts";
import type { Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { asOrder } from "./orders.ts";

export type PaintedFace = Result<{ imagePath: string }>;

/** A new face. The prompt is put into better words first, where that works. The order's name finds it again. */
export async function paintHeadshot(
  prompt: string,
  workingActorId: string,
  order: string,
  about?: OrderKinds["face"]["about"],
): Promise<PaintedFace> {
  const { enhanced } = await bridge()!
    .imageEnhancePrompt(prompt)
    .catch(() => ({ enhanced: "" }));
  return bridge()!.imageGenerateHeadshot(
    { prompt: enhanced || prompt, actorId: workingActorId },
    asOrder("face", `${workingActorId} ${prompt}`, order, about),
  );
}
