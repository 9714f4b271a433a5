import type { ProjectAddress } from "../../common/project.ts";
import { without } from "../../common/records.ts";
import { remembered } from "../kit/remembered.ts";
import { idOfFilmAt, projectToken } from "../stores/film.ts";

/** What the window has to know of something that it ordered, to take it in. */
export interface PaidOrder {
  id: string;
  /** Of the film it is for; null for one that was never saved. */
  projectPath: string | null;
}

/** Orders of one kind. Each is remembered until it is answered, so that a reloaded window still gets what was paid for. */
export function paidOrders<Order extends PaidOrder>(key: string) {
  const kept = remembered<Order[]>(key, []);
  /** Those that this window waits for already. */
  const awaited = new Set<string>();
  type Ask<Answer> = (about: ProjectAddress) => Promise<Answer>;

  async function answerTo<Answer>({ id, projectPath }: Order, ask: Ask<Answer>, isRepeat?: true) {
    awaited.add(id);
    try {
      return await ask({ projectPath, order: id, ...(isRepeat && { isRepeat }) });
    } finally {
      kept.write(without(kept.read(), id));
    }
  }

  return {
    place<Answer>(order: Order, ask: Ask<Answer>): Promise<Answer> {
      kept.write([...kept.read(), order]);
      return answerTo(order, ask);
    },
    /** Those that an earlier window has placed. */
    earlier: () => kept.read().filter(({ id }) => !awaited.has(id)),
    /** Waits for one of them. Nothing is ordered again. */
    takeUp: <Answer>(order: Order, ask: Ask<Answer>): Promise<Answer> => answerTo(order, ask, true),
  };
}

/** The `projectToken()` of the film that an order is for. */
export function filmOfOrder({ projectPath }: PaidOrder): string | null {
  return projectPath === null ? projectToken() : idOfFilmAt(projectPath);
}
