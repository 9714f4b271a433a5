import type { Order, OrderKind } from "../../common/orders.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { type AppMode, useProjectStore } from "../stores/project.ts";
import { filmSettled } from "./film-commands.ts";
import { useFilmStatus } from "./film-status.ts";
import { onFilmOpened } from "./in-its-film.ts";
import { projectReady } from "./loading.ts";
import { closeOrders, hear, isOfOpenFilm, useOrders } from "./orders.ts";
import { saveInBackground } from "./save-film.ts";
import { keepUnnamedFilm } from "./unnamed-film.ts";

/** Where a result is, or the reason why there is none. */
export interface Whereabouts {
  text: string;
  /** The room that shows it, and there the scene. */
  room: AppMode;
  sceneNumber?: number;
  /** Opens it, where it doesn't stand open in the room. */
  open?(): void;
}

/** Takes in what was ordered. `wasAway` when nobody could see it end. Null: there is nothing to tell. */
export type TakeIn<Kind extends OrderKind> = (order: Order<Kind>, wasAway: boolean) => Whereabouts | null;

/** Follows the ledger until the answer is called. Whatever has ended is given to `takeIn` as soon as its film is open,
 *  with `wasAway` when nobody could see it end, and closed when the film that holds it is saved. A window that dies in
 *  between takes it in again. */
export function followOrders(takeIn: (order: Order, wasAway: boolean) => void): () => void {
  /** By their ids, whether it worked. */
  const takenIn = new Map<string, boolean>();
  /** Those that were seen going on. */
  const watched = new Set<string>();

  const isNew = ({ id, answer, isTold }: Order) => answer && !isTold && !takenIn.has(id);

  async function list(): Promise<void> {
    useOrders.setState({ orders: (await bridge()?.listOrders()) ?? [] });
  }

  async function takeInEnded(): Promise<void> {
    await filmSettled();
    await projectReady();
    const { orders } = useOrders.getState();
    const ended = orders.filter((order) => isNew(order) && isOfOpenFilm(order));
    if (ended.length === 0) return;
    for (const order of ended) takenIn.set(order.id, isTakenIn(order));
    const failed = ended.flatMap(({ id, answer }) => (answer?.success ? [] : id));
    if (failed.length > 0) void bridge()?.noteOrdersTold(failed);
    if (useProjectStore.getState().currentProject?.path) {
      if (useFilmStatus.getState().isChanged) void saveInBackground();
      else closeSaved();
    } else if (await keepUnnamedFilm()) closeTakenIn();
  }

  /** One that can't be keeps the others from nothing, and is there again when the film is opened anew. */
  function isTakenIn(order: Order): boolean {
    try {
      takeIn(order, order.isLate === true || !watched.has(order.id));
      return true;
    } catch (error) {
      console.error(`[orders] ${order.id} can't be taken in:`, error);
      return false;
    }
  }

  function closeSaved(): void {
    const { isChanged, isLoading } = useFilmStatus.getState();
    if (!isChanged && !isLoading) closeTakenIn();
  }

  /** A failure stays until it is read. */
  function closeTakenIn(): void {
    const { orders } = useOrders.getState();
    closeOrders(orders.flatMap(({ id, answer }) => (answer?.success && takenIn.get(id) ? id : [])));
  }

  const stops = [
    onStudioEvent("orders:changed", hear),
    useOrders.subscribe(({ orders }) => {
      for (const order of orders) if (!order.answer && isOfOpenFilm(order)) watched.add(order.id);
      if (orders.some(isNew)) void takeInEnded();
    }),
    useFilmStatus.subscribe(({ isChanged, isLoading }) => {
      if (isLoading) {
        // What isn't saved by now is read again with the film, or not at all.
        takenIn.clear();
        watched.clear();
      }
      // A save may have missed what came meanwhile, and that is known in a moment.
      else if (!isChanged) queueMicrotask(closeSaved);
    }),
    onFilmOpened(() => void list()),
    lookAtClock(),
  ];
  if (!useFilmStatus.getState().isLoading) void list();
  return () => {
    for (const stop of stops) stop();
  };
}

/** A place is free again when nothing has come for long enough, and nobody tells that. */
function lookAtClock(): () => void {
  const clock = setInterval(() => {
    useOrders.setState(({ orders }) => (orders.every(({ answer }) => answer) ? {} : { orders: [...orders] }));
  }, 60_000);
  return () => clearInterval(clock);
}
