import { newId } from "../../common/identifiers.ts";
import type { NewOrder, Order, OrderKind, OrderKinds } from "../../common/orders.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { type Failure, failure, type Result } from "../../common/result.ts";
import { accessToken } from "../access-token.ts";
import { projectToken } from "../stores/film.ts";
import { useProjectStore } from "../stores/project.ts";
import { hear, isGoingOn, orderAt, useOrders } from "./orders.ts";
import { keepWork } from "./save-film.ts";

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
  const { saved, error } = await keepWork();
  if (saved) return accessToken().then(() => null, failure);
  return error
    ? { success: false, error: `${error} Nothing was ordered.` }
    : { success: false, canceled: true };
}
