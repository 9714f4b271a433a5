import type { WorldBuilderRecord } from "../../../common/project.ts";
import { asResult } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import type { TakeIn } from "../../film/follow-orders.ts";
import { forgetOrder, ordersOf } from "../../film/orders.ts";
import { placeOrder } from "../../film/place-order.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useMarkup } from "../../stores/markup.ts";
import { useProjectStore } from "../../stores/project.ts";
import { estimateWorldTrainingCost, type TrainingMode } from "./training-modes.ts";

export interface WorldPlan {
  worldName: string;
  triggerWord: string;
  trainingMode: TrainingMode;
  steps: number;
  images: { path: string; caption: string }[];
}

/** A film has one. */
export const worldPlace = ["world", "film"] as const;
const [kind, place] = worldPlace;

/** Orders the film's world, which takes the place of an earlier one. It takes an hour or more. */
export async function trainWorld({ images, ...plan }: WorldPlan): Promise<void> {
  if (ordersOf(kind).inWork.length > 0) return;
  const film = projectToken();
  const world: WorldBuilderRecord = {
    ...plan,
    status: "training",
    loraScale: 1,
    trainingImageCount: images.length,
    estimatedCost: estimateWorldTrainingCost(plan.steps, useMarkup.getState()),
  };
  useProjectStore.getState().setWorldBuilder(world);
  const { triggerWord, trainingMode, steps } = plan;
  const request = { images, triggerWord, isStyle: trainingMode === "style", steps };
  const answer = await placeOrder({ kind, place, about: { world } }, async (address) =>
    asResult(await bridge()!.worldBuilderTrain(request, address)),
  );
  const change = answer.success ? { requestId: answer.requestId } : ({ status: "untrained" } as const);
  ifSameProject(film, () => useProjectStore.getState().updateWorldBuilder(change));
}

export const takeInWorld: TakeIn<"world"> = ({ about: { world }, answer }) => {
  const { worldBuilder, updateWorldBuilder } = useProjectStore.getState();
  const present = worldBuilder?.loraUrl;
  if (answer?.success && present !== answer.loraUrl) {
    const { success: _, ...trained } = answer;
    // The film may have gone back to a state without it.
    updateWorldBuilder({ ...world, ...worldBuilder, ...trained, status: "active" });
  }
  if (!answer?.success && !present) updateWorldBuilder({ status: "untrained" });
  return { text: world?.worldName || "In Create", room: "render" };
};

/** Nothing comes of what is still being trained. */
export function giveUpWorld(): void {
  const { inWork, failed } = ordersOf(kind);
  for (const order of [...inWork, ...failed]) forgetOrder(order);
  useProjectStore.getState().setWorldBuilder(null);
}
