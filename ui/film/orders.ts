import { useEffect } from "react";
import { newId } from "../../common/identifiers.ts";
import {
  isInWork,
  type NewOrder,
  type Order,
  type OrderChange,
  type OrderKind,
  type OrderKinds,
} from "../../common/orders.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { type Failure, failure, type Result } from "../../common/result.ts";
import { accessToken } from "../access-token.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { createStore } from "../stores/create-store.ts";
import { idOfFilmAt, projectToken } from "../stores/film.ts";
import { type AppMode, useProjectStore } from "../stores/project.ts";
import { filmSettled } from "./film-commands.ts";
import { useFilmStatus } from "./film-status.ts";
import { onFilmOpened } from "./in-its-film.ts";
import { projectReady } from "./loading.ts";
import { flushProject, saveInBackground } from "./save-film.ts";
import { keepUnnamedFilm } from "./unnamed-film.ts";

/** What is paid for and not yet in its film, as the main process keeps it. Rooms read here how far it is, and why it
 *  failed. */
const useOrders = createStore<{ orders: readonly Order[] }>(() => ({ orders: [] }));

/** Where a result is, or the reason why there is none. */
export interface Whereabouts {
  text: string;
  /** The room that shows it, and there the scene. */
  room: AppMode;
  sceneNumber?: number;
  /** Opens it, where it doesn't stand in the room. */
  open?(): void;
}

/** Takes in what was ordered. `wasAway` when nobody could see it end. Null: there is nothing to tell. */
export type TakeIn<Kind extends OrderKind> = (order: Order<Kind>, wasAway: boolean) => Whereabouts | null;

/** Orders something for a place of the open film, once that is saved. It is taken in by itself, whoever waits for the
 *  answer. */
export async function placeOrder<Kind extends OrderKind, Answer extends Result>(
  order: { kind: Kind; place: string; about: OrderKinds[Kind]["about"] },
  ask: (about: ProjectAddress) => Promise<Answer>,
): Promise<Answer | Failure> {
  const newOrder = { ...order, id: newId("order") } as NewOrder;
  const projectPath = () => useProjectStore.getState().currentProject?.path ?? null;
  const present = orderAt(order.kind, order.place, isGoingOn);
  // Whoever presses sees at once that something happens.
  if (!present) {
    const orderedAt = new Date().toISOString();
    hear({ ...newOrder, film: projectPath(), orderedAt, folders: [], files: [] });
  }
  const film = projectToken();
  preparing ??= refusalToOrder().finally(() => {
    preparing = undefined;
  });
  const refusal = (await preparing) ?? refusalOfOther(film);
  const address = { projectPath: projectPath(), newOrder };
  const late = () => untilLate(present?.id ?? newOrder.id);
  const answer = refusal ?? (await Promise.race([ask(address).catch(failure), late()]));
  // The ledger tells it first, but for what was turned away at its door.
  const unanswered = useOrders
    .getState()
    .orders.find(({ id, answer, isLate }) => id === newOrder.id && !answer && !isLate);
  if (unanswered) {
    const isCanceled = answer.success === false && answer.canceled;
    // Pages without a film may have become one on the way.
    const film = unanswered.film ?? address.projectPath;
    hear(isCanceled ? { id: newOrder.id, isClosed: true } : ({ ...unanswered, film, answer } as Order));
  }
  return answer;
}

/** Something is paid for and out of reach: it comes by itself, and nobody has to wait for it. */
function untilLate(id: string): Promise<Failure> {
  return new Promise((resolve) => {
    const look = () => {
      const order = useOrders.getState().orders.find((one) => one.id === id);
      if (order?.isLate && order.setback) resolve(order.setback);
      if (!order || order.answer || (order.isLate && order.setback)) stop();
    };
    const stop = useOrders.subscribe(look);
    look();
  });
}

/** Whoever opens another film meanwhile orders nothing for that one. */
function refusalOfOther(film: string | null): Failure | null {
  return film === projectToken() ? null : { success: false, canceled: true };
}

/** Many may be ordered in one moment. */
let preparing: Promise<Failure | null> | undefined;

/** What can't be saved couldn't take in its result either. Most is made in the user's name, and needs a token that lasts. */
async function refusalToOrder(): Promise<Failure | null> {
  let flushed = await flushProject({ mayAsk: false });
  if (flushed.needsPlace) flushed = await flushProject();
  if (flushed.saved) return accessToken().then(() => null, failure);
  const { error } = flushed;
  return error
    ? { success: false, error: `${error} Nothing was ordered.` }
    : { success: false, canceled: true };
}

/** All of one kind, whatever film it is for. */
export function ordersEverywhere<Kind extends OrderKind>(kind: Kind): Order<Kind>[] {
  return useOrders.getState().orders.filter((order) => order.kind === kind) as Order<Kind>[];
}

/** All of one kind that is made for the open film, or has failed. */
export function ordersOf<Kind extends OrderKind>(
  kind: Kind,
): { inWork: Order<Kind>[]; failed: FailedOrder<Kind>[] } {
  const orders = (ordersEverywhere(kind) as Order[]).filter(isOfOpenFilm);
  return {
    inWork: orders.filter(isGoingOn) as Order<Kind>[],
    failed: orders.filter(hasFailed) as FailedOrder<Kind>[],
  };
}

export type FailedOrder<Kind extends OrderKind = OrderKind> = Order<Kind> & { answer: Failure };

export function useOrdersOf<Kind extends OrderKind>(kind: Kind): ReturnType<typeof ordersOf<Kind>> {
  useProjectStore(({ currentProject }) => currentProject?.id);
  useOrders();
  return ordersOf(kind);
}

/** Whether any that is meant is made for the open film. */
export function useIsMade<Kind extends OrderKind>(
  kind: Kind,
  isMeant: (order: Order<Kind>) => boolean,
): boolean {
  useProjectStore(({ currentProject }) => currentProject?.id);
  return useOrders(() => ordersOf(kind).inWork.some(isMeant));
}

/** Hears of every change, until the answer is called. */
export function onOrdersChange(listener: () => void): () => void {
  return useOrders.subscribe(listener);
}

/** What is made for a place of the open film, or has failed. */
export function useOrder<Kind extends OrderKind>(
  kind: Kind,
  place: string,
): { inWork?: Order<Kind>; failed?: FailedOrder<Kind> } {
  // Another film has other orders.
  useProjectStore(({ currentProject }) => currentProject?.id);
  const order = useOrders(() => orderAt(kind, place, (order) => isGoingOn(order) || hasFailed(order)));
  return order && hasFailed(order) ? { failed: order } : { inWork: order };
}

export const isGoingOn = (order: Order) => isInWork(order, Date.now());

function hasFailed<Kind extends OrderKind>(order: Order<Kind>): order is FailedOrder<Kind> {
  return order.answer?.success === false;
}

function orderAt<Kind extends OrderKind>(
  kind: Kind,
  place: string,
  isMeant: (order: Order) => boolean,
): Order<Kind> | undefined {
  return useOrders
    .getState()
    .orders.findLast(
      (order) => order.kind === kind && order.place === place && isOfOpenFilm(order) && isMeant(order),
    ) as Order<Kind> | undefined;
}

export function isOfOpenFilm({ film }: Order): boolean {
  if (film === undefined) return true;
  return film ? idOfFilmAt(film) === projectToken() : !useProjectStore.getState().currentProject?.path;
}

/** Its failure was read. */
export function forgetOrder({ id }: Order): void {
  close([id]);
}

/** Whoever has seen why there is nothing, and left, need not read it again. */
export function useFailureUntilLeft(kind: OrderKind, place: string): void {
  useReadUntilLeft(useOrder(kind, place).failed);
}

export function useReadUntilLeft(order: FailedOrder | undefined): void {
  const failed = order?.id;
  useEffect(() => {
    if (!failed) return;
    const shownAt = Date.now();
    return () => {
      // While a film is opened, its rooms may be put up more than once.
      if (Date.now() - shownAt > shortestLook) close([failed]);
    };
  }, [failed]);
}

const shortestLook = 1000;

export function forgetFailure(kind: OrderKind, place: string): void {
  const failed = orderAt(kind, place, hasFailed);
  if (failed) forgetOrder(failed);
}

function close(ids: string[]): void {
  if (ids.length === 0) return;
  void bridge()?.closeOrders(ids);
  for (const id of ids) hear({ id, isClosed: true });
}

function hear(news: OrderChange): void {
  useOrders.setState(({ orders }) => {
    const known = orders.find(({ id }) => id === news.id);
    if ("isClosed" in news) return { orders: orders.filter((order) => order !== known) };
    const next = { ...known, ...news } as Order;
    if (known) return { orders: orders.map((order) => (order === known ? next : order)) };
    return "kind" in news ? { orders: [...orders, next] } : {};
  });
}

/** A place is free again when nothing has come for long enough, and nobody tells that. */
function lookAtClock(): () => void {
  const clock = setInterval(() => {
    useOrders.setState(({ orders }) => (orders.every(({ answer }) => answer) ? {} : { orders: [...orders] }));
  }, 60_000);
  return () => clearInterval(clock);
}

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
    close(orders.flatMap(({ id, answer }) => (answer?.success && takenIn.get(id) ? id : [])));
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
