import type { ActorKind, NewOrder, Order, OrderKinds } from "../../common/orders.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { failure, type Result } from "../../common/result.ts";
import { bridge } from "../bridge.ts";

/** What is paid for on the way to an actor is ordered under a name. By it the answer is found again when the window was
 *  loaded anew before it came, or the studio started anew before anybody decided. */

/** Goes along with the request that orders it. For one place one thing at a time is made. */
export function asOrder<Kind extends ActorKind>(
  kind: Kind,
  place: string,
  id: string,
  about: OrderKinds[Kind]["about"] = {},
): ProjectAddress {
  return { newOrder: { id, kind, place, about } as NewOrder };
}

/** What came of the order, as soon as that is known; null when nobody knows it. */
export async function answerTo<Answer extends Result>(order: string): Promise<Answer | null> {
  const answer = await bridge()!
    .answerToOrder(order)
    .catch(() => null);
  return answer as Answer | null;
}

/** The same, and closes the order. Of one that this window has placed the answer is `coming`. */
export async function receive<Fields extends object>(
  order: string,
  coming: Promise<Result<Fields> | null> = answerTo(order),
): Promise<Result<Fields>> {
  const answer = await coming.catch(failure);
  closeOnceKept(order);
  return answer ?? { success: false };
}

/** Whoever has the answer writes it down first, and that takes a moment: a studio that dies in between has it still. */
export function closeOnceKept(order: string): void {
  setTimeout(() => forgetOrders([order]), 500);
}

/** Those of one kind that nobody has closed, of this start of the window or of an earlier one. */
export async function openOrders<Kind extends ActorKind>(kind: Kind): Promise<Order<Kind>[]> {
  const orders = (await bridge()?.listOrders()) ?? [];
  return orders.filter((order) => order.kind === kind) as Order<Kind>[];
}

/** Nobody needs what was ordered under these names any more. */
export function forgetOrders(orders: string[]): void {
  if (orders.length === 0) return;
  void bridge()
    ?.closeOrders(orders)
    .catch(() => {});
}
