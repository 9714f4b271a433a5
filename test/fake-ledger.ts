import type { Order } from "../common/orders.ts";
import type { ProjectAddress } from "../common/project.ts";
import type { Result } from "../common/result.ts";
import type { openFakeWindow } from "./fake-window.ts";

/** Answers what a fake window orders as the main process does: by way of a ledger. Gives what stands there. */
export function keepFakeLedger(
  studio: ReturnType<typeof openFakeWindow>,
  channel: string,
  work: () => Result | Promise<Result>,
): Order[] {
  const orders: Order[] = [];
  const change = (order: Order, changes: Partial<Order>) => {
    Object.assign(order, changes);
    studio.push("orders:changed", structuredClone(order));
  };
  studio.answers["orders:list"] = () => structuredClone(orders);
  studio.answers["orders:close"] = (ids: string[]) => {
    for (const id of ids) {
      orders.splice(
        orders.findIndex((order) => order.id === id),
        1,
      );
    }
  };
  studio.answers[channel] = async (_: unknown, { newOrder, projectPath }: ProjectAddress) => {
    const orderedAt = new Date().toISOString();
    const order = { ...newOrder, film: projectPath, orderedAt, folders: [], files: [] } as Order;
    orders.push(order);
    change(order, {});
    const answer = await work();
    change(order, { answer } as Partial<Order>);
    return answer;
  };
  return orders;
}
