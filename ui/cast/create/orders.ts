import { newId } from "../../../common/identifiers.ts";
import type { Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";

/** What is paid for on the way to an actor is ordered under a name. By it the answer is found again when the window was
 *  loaded anew before it came, or the studio started anew before anybody decided. */

export function newOrder(what: string): string {
  return `${newId(what)}.json`;
}

/** What the order brought, as soon as it is there; null where nothing came of it. */
export async function answerTo<Answer extends Result>(
  order: string,
): Promise<Extract<Answer, { success: true }> | null> {
  const kept = await bridge()!
    .unfinishedAnswer({ name: order })
    .catch(() => null);
  const answer = kept?.answer as Answer | null | undefined;
  return answer?.success ? (answer as Extract<Answer, { success: true }>) : null;
}

/** Nobody needs what is kept under these names any more. */
export function forgetOrders(names: string[]): void {
  if (names.length > 0)
    void bridge()
      ?.unfinishedForget({ names })
      .catch(() => {});
}
