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

/** A new face, or a new look of a real person. */
export async function paintFace(
  prompt: string,
  workingActorId: string,
  order: string,
  person?: SittingPerson,
): Promise<PaintedFace> {
  // Better words tell of a face in full. That of a real person is on the photos.
  const better = person
    ? null
    : await bridge()!
        .imageEnhancePrompt(prompt)
        .catch(() => null);
  return bridge()!.imageGenerateHeadshot(
    { prompt: better?.enhanced || prompt, actorId: workingActorId, person },
    asOrder("face", `${workingActorId} ${prompt}`, order),
  );
}
