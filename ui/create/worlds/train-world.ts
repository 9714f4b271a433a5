import type { WorldTrainingStatus } from "../../../bridge/contracts/worlds.ts";
import type { WorldBuilderRecord } from "../../../common/project.ts";
import { asResult } from "../../../common/result.ts";
import { accessToken } from "../../access-token.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { inItsFilm, onFilmOpened } from "../../film/in-its-film.ts";
import { forgetOrder, placeOrder, type TakeIn, useOrder } from "../../film/orders.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useMarkup } from "../../stores/markup.ts";
import { useProjectStore } from "../../stores/project.ts";
import { estimateWorldTrainingCost, type TrainingMode } from "./training-modes.ts";

/** A world costs up to 25 dollars and takes an hour or more. The film's record knows the job's number, so that it is found
 *  whatever becomes of the studio. */

export interface WorldPlan {
  worldName: string;
  triggerWord: string;
  trainingMode: TrainingMode;
  steps: number;
  images: { path: string; caption: string }[];
}

/** A film has one. */
const place = "film";

/** Whether the film's world is just being sent to its trainer. */
export function useIsBeingOrdered(): boolean {
  const order = useOrder("world", place);
  return order !== undefined && !order.answer;
}

/** Orders the film's world, which takes the place of an earlier one. Why that failed stands in its record. */
export async function trainWorld({ images, ...plan }: WorldPlan): Promise<void> {
  const { worldBuilder, setWorldBuilder, updateWorldBuilder } = useProjectStore.getState();
  if (isAwaited(worldBuilder)) return;
  const film = projectToken();
  setWorldBuilder({
    ...plan,
    status: "training",
    loraScale: 1,
    trainingImageCount: images.length,
    estimatedCost: estimateWorldTrainingCost(plan.steps, useMarkup.getState()),
  });
  const { worldName, triggerWord, trainingMode, steps } = plan;
  const request = { images, triggerWord, isStyle: trainingMode === "style", steps };
  const answer = await placeOrder({ kind: "world", place, about: { worldName } }, async (address) => {
    await accessToken();
    return asResult(await bridge()!.worldBuilderTrain(request, address));
  });
  if (!answer.success && answer.canceled) {
    ifSameProject(film, () => updateWorldBuilder({ status: "untrained" }));
  }
}

/** The film's record knows the training's number from then on, or why there is none. */
export const takeInWorld: TakeIn<"world"> = (order, wasAway) => {
  const { worldBuilder, updateWorldBuilder } = useProjectStore.getState();
  const isWanted = worldBuilder && !worldBuilder.requestId && !worldBuilder.loraUrl;
  const { answer } = order;
  if (answer?.success) {
    const { requestId } = answer;
    // It may have been switched on meanwhile.
    const status = worldBuilder?.status === "active" ? "active" : "training";
    if (isWanted) updateWorldBuilder({ requestId, status, problem: undefined });
    // Nobody may follow it since the last start.
    if (wasAway) void lookUpWorld();
    return null;
  }
  const problem = answer?.error;
  if (isWanted) updateWorldBuilder({ status: "untrained", problem });
  forgetOrder(order);
  return { text: order.about.worldName, room: "render" };
};

/** Keeps up with the world of whatever film is open, also with one that was ordered before the last start. */
export function followWorlds(): () => void {
  const stops = [
    onStudioEvent("world-builder:training-complete", ({ requestId, ...end }) =>
      takeInEnd(requestId, { status: "completed", ...end }),
    ),
    // It does not say whose training has failed.
    onStudioEvent("world-builder:training-failed", () => void lookUpWorld()),
    onFilmOpened(() => void lookUpWorld()),
    onFilmOpened(() => void releaseWorld()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** The studio may have ended after the film was saved with its new world, and before that was ordered. */
async function releaseWorld(): Promise<void> {
  const film = projectToken();
  const orders = await bridge()?.listOrders();
  const { worldBuilder, updateWorldBuilder } = useProjectStore.getState();
  if (!orders || orders.some(({ kind }) => kind === "world") || film !== projectToken()) return;
  if (isAwaited(worldBuilder) && !worldBuilder.requestId) {
    updateWorldBuilder({
      status: "untrained",
      problem: "The studio was closed before the world was ordered.",
    });
  }
}

/** Asks how it stands with the open film's training, if that has no end yet. */
export async function lookUpWorld(): Promise<void> {
  const { worldBuilder } = useProjectStore.getState();
  if (!isAwaited(worldBuilder)) return;
  const film = projectToken();
  const { requestId } = worldBuilder;
  if (!requestId) return;
  await accessToken().catch(() => null);
  const state = await bridge()
    ?.worldBuilderCheckStatus({ requestId })
    .catch(() => null);
  if (state) await inItsFilm(film, () => takeInEnd(requestId, state));
}

/** A training counts for the world that was ordered with it, and for no later one. */
function takeInEnd(
  job: string,
  { status, loraUrl, error, trainedAt }: WorldTrainingStatus & { trainedAt?: string },
): void {
  const { worldBuilder, updateWorldBuilder } = useProjectStore.getState();
  if (!isAwaited(worldBuilder) || worldBuilder.requestId !== job) return;
  if (loraUrl) {
    updateWorldBuilder({ status: "active", loraUrl, trainedAt: trainedAt ?? new Date().toISOString() });
  } else if (status === "failed") {
    updateWorldBuilder({ status: "untrained", problem: `The training failed. ${error ?? ""}`.trim() });
  }
}

/** Also when it was switched on or off meanwhile. */
function isAwaited(world: WorldBuilderRecord | null): world is WorldBuilderRecord {
  return world !== null && world.status !== "untrained" && !world.loraUrl;
}
