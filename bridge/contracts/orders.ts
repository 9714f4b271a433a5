import type { Order, OrderChange } from "../../common/orders.ts";
import type { Contract } from "./contract.ts";

/** What is paid for, whatever it is. */
export interface OrderContracts {
  /** Those of the open film, and those that belong to none. */
  "orders:list": Contract<void, Order[]>;
  /** By their ids: what came of them is saved, or was read. */
  "orders:close": Contract<string[], void>;
}

export interface OrderEvents {
  "orders:changed": OrderChange;
}
