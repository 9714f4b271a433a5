/*
 * Gives a fake window a ledger of orders kept in memory. Answers to the window's calls put orders
 * in, `change` alters one and pushes it to the window, and the window lists and closes them
 * through the same array. Tests hold that array too, so they see orders come and go.
 */
import type { DirectorRequest } from "../common/direct/request.ts";
import { newId } from "../common/identifiers.ts";
import type { Order } from "../common/orders.ts";
import type { ProjectAddress } from "../common/project.ts";
import type { Result } from "../common/result.ts";
import type { openFakeWindow } from "./fake-window.ts";

type FakeWindow = ReturnType<typeof openFakeWindow>;

/** Answers what a fake window orders as the main process does: by way of a ledger. Gives what stands there. */
export function keepFakeLedger(
  studio: FakeWindow,
  channel: string,
  work: () => Result | Promise<Result>,
): Order[] {
  const { orders, change } = openFakeLedger(studio);
  studio.answers[channel] = async (_: unknown, { newOrder, projectPath }: ProjectAddress) => {
    const orderedAt = new Date().toISOString();
    const order = { ...newOrder, film: projectPath, orderedAt, folders: [], files: [] } as Order;
    orders.push(order);
    // Announced once without an answer, so the window sees it running. If `work` throws, it stays
    // that way and the caller gets the error.
    change(order, {});
    const answer = await work();
    change(order, { answer } as Partial<Order>);
    return answer;
  };
  return orders;
}

/** The same for takes, which are ordered by a message. `change` tells how they go on. */
export function keepFakeTakes(studio: FakeWindow, film: string) {
  const { orders, change } = openFakeLedger(studio);
  const order = ({ sceneNumber, sceneHeading, isChain, ...request }: DirectorRequest, more = {}) => {
    // What the request has in `ordered` comes last and wins over the fields before it.
    const ordered = { sceneNumber, sceneHeading, notesBeforeTake: request.directorNotes, ...request.ordered };
    const order = {
      ...{ id: newId("take"), kind: "take", place: `scene-${sceneNumber}`, film },
      ...{
        about: {
          ...{ ordered, isChain },
          referenceSetAt: request.sceneContinuityPacket?.referenceTake?.setAt,
        },
        orderedAt: new Date().toISOString(),
        folders: [],
        files: [],
        ...more,
      },
    } as unknown as Order<"take">;
    orders.push(order);
    change(order, {});
    return order;
  };
  // How many messages have become orders. After two, a third makes `slice(2)` give just the new
  // one. This happens only when the window asks for the state.
  let heard = 0;
  studio.answers["director:get-pipeline-state"] = () => {
    const sent = studio.messages.filter(({ channel }) => channel === "video:run-director-pipeline");
    for (const { argument } of sent.slice(heard)) order(argument as DirectorRequest);
    heard = sent.length;
    return { isRunning: orders.length > 0, phase: "" };
  };
  return { orders: orders as Order<"take">[], order, change };
}

/**
 * Sets the answers for the whole window, so a second ledger for the same one replaces the first.
 */
function openFakeLedger(studio: FakeWindow) {
  const orders: Order[] = [];
  // A copy, or later changes would reach the window without a push.
  studio.answers["orders:list"] = () => structuredClone(orders);
  studio.answers["orders:close"] = (ids: string[]) => {
    // `filter` makes a list of its own, so removing from `orders` doesn't disturb the loop.
    for (const order of orders.filter(({ id }) => ids.includes(id))) orders.splice(orders.indexOf(order), 1);
  };
  const change = (order: Order, changes: Partial<Order>) => {
    Object.assign(order, changes);
    studio.push("orders:changed", structuredClone(order));
  };
  return { orders, change };
}
