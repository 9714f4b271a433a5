import type { Order } from "../../common/orders.ts";
import { projectNameOf } from "../../common/project.ts";
import {
  isGoingOn,
  isOfOpenFilm,
  ordersEverywhere,
  useIsMade,
  useOrdersOf,
  useReadUntilLeft,
} from "../film/orders.ts";
import { type DirectRunStore, useDirectRunStore } from "../stores/direct-run.ts";
import { useProjectStore } from "../stores/project.ts";
import { pickupsView } from "./takes/scene-takes.ts";

/** What is being filmed, for whatever film: one scene at a time. A take that comes by itself is shown at its scene, and
 *  keeps no other from being filmed. */
export function takeInWork(): Order<"take"> | undefined {
  const { selectedSceneNumber } = useProjectStore.getState();
  const takes = ordersEverywhere("take").filter(isGoingOn);
  const isHere = (take: Order<"take">) => isOfOpenFilm(take) && viewOf(take) === selectedSceneNumber;
  return takes.find(({ isLate }) => !isLate) ?? takes.find(isHere);
}

/** Where a take is listed. A pickup shot without a scene is among its like. */
export function viewOf({ about }: Order<"take">): number {
  return about.ordered.sceneNumber || pickupsView;
}

/** The name of its film, when that is another one than the open one. */
export function otherFilmOf(take: Order<"take">): string | undefined {
  if (isOfOpenFilm(take)) return undefined;
  return take.film ? projectNameOf(take.film) : "Another film";
}

/** Whether a scene is being filmed, or is about to be. */
export function useIsFilming(): boolean {
  return useDirectRunStore(({ actionGeneration: run }) => Boolean(run && run.phase !== "done" && !run.error));
}

/** Whether a take of this scene is on its way. */
export function useIsFilmed(view: number): boolean {
  return useIsMade("take", (take) => viewOf(take) === view);
}

/** What is to be said of the voices in this scene's take, and not at any other scene. */
export const voiceWarningIn =
  (view: number) =>
  ({ voiceWarning: warning }: DirectRunStore): string | null =>
    warning && (warning.sceneNumber || pickupsView) === view ? warning.message : null;

/** Why a scene has no take, or not yet, and which one that is. */
export function useTakeTrouble(view: number): { error?: string; failed?: Order<"take"> } {
  const { inWork, failed } = useOrdersOf("take");
  const isHere = (take: Order<"take">) => viewOf(take) === view;
  const ended = failed.find(isHere);
  useReadUntilLeft(ended);
  const take = ended ?? inWork.find(isHere);
  const error = (ended?.answer ?? take?.setback)?.error;
  // One of a coverage says which.
  return {
    error: error && [take?.about.ordered.coverageLabel, error].filter(Boolean).join(": "),
    failed: ended,
  };
}
