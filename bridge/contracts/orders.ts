import type { Order, OrderChange } from "../../common/orders.ts";
import type { Contract } from "./contract.ts";

/** What is paid for, whatever it is. */
export interface OrderContracts {
  /** Those of the open film, and those that belong to none. */
  "orders:list": Contract<void, Order[]>;
  /** By its id: the answer to an order that belongs to no film, as soon as it is there; null when nobody knows the order. */
  "orders:answer": Contract<string, Order["answer"] | null>;
  /** By their ids: what came of them is saved, or was read. */
  "orders:close": Contract<string[], void>;
  /** By their ids: that they have failed was told, and stands at their places until it is read. */
  "orders:told": Contract<string[], void>;
}

export interface OrderEvents {
  "orders:changed": OrderChange;
}
