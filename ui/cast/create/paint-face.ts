import type { SittingPerson } from "../../../common/cast/real-person.ts";
import { uniqueTime } from "../../../common/identifiers.ts";
import type { Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { asOrder } from "../../film/actor-orders.ts";

export type PaintedFace = Result<{ imagePath: string }>;

/** Names the folder of what is made for an actor who isn't stored yet. */
export function newWorkingActorId(): string {
  return `actor-custom-${uniqueTime()}`;
}

/** A new face, or a new look of a real person. The prompt is put into better words first, where that works. */
export async function paintFace(
  prompt: string,
  workingActorId: string,
  order: string,
  person?: SittingPerson,
): Promise<PaintedFace> {
  const { enhanced } = await bridge()!
    .imageEnhancePrompt(prompt)
    .catch(() => ({ enhanced: "" }));
  return bridge()!.imageGenerateHeadshot(
    { prompt: enhanced || prompt, actorId: workingActorId, person },
    asOrder("face", `${workingActorId} ${prompt}`, order),
  );
}
