import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { answerOf } from "./keep-order.ts";
import { closeOrders, noteTold, ordersOf } from "./ledger.ts";

export function orderHandlers(studio: Studio) {
  return handlers({
    "orders:list": () => ordersOf(studio),
    "orders:answer": (id) => answerOf(studio, id),
    "orders:close": (ids) => closeOrders(studio, ids),
    "orders:told": (ids) => noteTold(studio, ids),
  });
}
