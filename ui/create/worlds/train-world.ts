import type { WorldTrainingRequest, WorldTrainingStatus } from "../../../bridge/contracts/worlds.ts";
import { newId } from "../../../common/identifiers.ts";
import type { WorldBuilderRecord } from "../../../common/project.ts";
import { messageOf } from "../../../common/result.ts";
import { accessToken } from "../../access-token.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { inItsFilm, onFilmOpened } from "../../film/in-its-film.ts";
import { flushProject } from "../../film/save-film.ts";
import { createStore } from "../../stores/create-store.ts";
import { projectToken } from "../../stores/film.ts";
import { useMarkup } from "../../stores/markup.ts";
import { useProjectStore } from "../../stores/project.ts";
import { estimateWorldTrainingCost, type TrainingMode } from "./training-modes.ts";

/** A world costs up to 25 dollars and takes an hour or more. The film's record knows its order, and then the job's
 *  number, so that it is paid for once and found whatever becomes of the window. */

export interface WorldPlan {
  worldName: string;
  triggerWord: string;
  trainingMode: TrainingMode;
  steps: number;
  images: { path: string; caption: string }[];
}

/** Orders that this window has not heard of yet. */
const useOpenOrders = createStore<{ orders: readonly string[] }>(() => ({ orders: [] }));

/** Whether the film's world is just being sent to its trainer. */
export function useIsBeingOrdered(): boolean {
  const order = useProjectStore((state) => state.worldBuilder?.order);
  return useOpenOrders(({ orders }) => order !== undefined && orders.includes(order));
}

/** Orders the film's world, which takes the place of an earlier one. Why that failed stands in its record. */
export async function trainWorld({ images, ...plan }: WorldPlan): Promise<void> {
  const { worldBuilder, currentProject, setWorldBuilder } = useProjectStore.getState();
  if (isAwaited(worldBuilder)) return;
  const film = projectToken();
  const order = { id: newId("world"), projectPath: currentProject?.path ?? null };
  useOpenOrders.setState(({ orders }) => ({ orders: [...orders, order.id] }));
  setWorldBuilder({
    ...plan,
    status: "training",
    loraScale: 1,
    trainingImageCount: images.length,
    estimatedCost: estimateWorldTrainingCost(plan.steps, useMarkup.getState()),
    order: order.id,
  });
  const { triggerWord, trainingMode, steps } = plan;
  const request = { images, triggerWord, isStyle: trainingMode === "style", steps };
  const answer = await placeOrder(order, request).catch((error) => ({ error: messageOf(error) }));
  if ("error" in answer) console.error("Training failed:", answer.error);
  await inItsFilm(film, () => takeInAnswer(order.id, answer));
  useOpenOrders.setState(({ orders }) => ({ orders: orders.filter((id) => id !== order.id) }));
}

interface WorldOrder {
  id: string;
  projectPath: string | null;
}

type Answer = { requestId: string } | { error: string };

async function placeOrder({ id, projectPath }: WorldOrder, request: WorldTrainingRequest): Promise<Answer> {
  // Should the window not hear of the job's number, it is written into the stored film.
  const { saved, error = "" } = await flushProject({ mayAsk: false });
  if (!saved) throw new Error(`The film could not be saved, so nothing was ordered. ${error}`.trim());
  await accessToken();
  return bridge()!.worldBuilderTrain(request, { projectPath, order: id });
}

/** What became of an order of which an earlier window saw no end. */
function earlierAnswer(order: string): Promise<Answer> {
  const nothing = { images: [], triggerWord: "", isStyle: true, steps: 0 };
  return bridge()!.worldBuilderTrain(nothing, { order, isRepeat: true });
}

function takeInAnswer(order: string, answer: Answer): void {
  const { worldBuilder, updateWorldBuilder } = useProjectStore.getState();
  if (worldBuilder?.order !== order) return;
  if ("requestId" in answer) updateWorldBuilder({ requestId: answer.requestId, order: undefined });
  else updateWorldBuilder({ status: "untrained", problem: answer.error, order: undefined });
}

/** Keeps up with the world of whatever film is open, also with one that was ordered before the last start. */
export function followWorlds(): () => void {
  const stops = [
    onStudioEvent("world-builder:training-complete", ({ requestId, ...end }) =>
      takeInEnd(requestId, { status: "completed", ...end }),
    ),
    // It does not say whose training has failed.
    onStudioEvent("world-builder:training-failed", () => void lookUpWorld()),
    onFilmOpened(() => void lookUpWorld()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Asks how it stands with the open film's training, if that has no end yet. */
export async function lookUpWorld(): Promise<void> {
  const { worldBuilder } = useProjectStore.getState();
  if (!isAwaited(worldBuilder)) return;
  const film = projectToken();
  const { requestId, order } = worldBuilder;
  if (!requestId) {
    if (!order || useOpenOrders.getState().orders.includes(order)) return;
    const answer = await earlierAnswer(order).catch(() => null);
    if (answer) await inItsFilm(film, () => takeInAnswer(order, answer));
    return;
  }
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
