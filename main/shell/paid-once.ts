import type { ProjectAddress } from "../../common/project.ts";
import type { Failure } from "../../common/result.ts";

/** What the window orders under a name of its own is paid for once: a window that was reloaded meanwhile asks again
 *  under the same name, and gets the answer of the first time. */
export function rememberOrders() {
  const answers = new Map<string, unknown>();
  return ({ order, isRepeat }: ProjectAddress = {}, work: () => unknown): unknown => {
    if (!order) return work();
    if (!answers.has(order)) answers.set(order, isRepeat ? lost : work());
    return answers.get(order);
  };
}

const lost: Failure = {
  success: false,
  error: "The studio was closed while this was being made.",
  wasCutOff: true,
};
