import type { SceneRecord } from "../../../common/production.ts";
import { type Failure, messageOf } from "../../../common/result.ts";
import { appBridge } from "../../stores/app-bridge.ts";
import { projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";

/** The scene at that place in the script, which is the number that people see and say. */
export function sceneShown(shownNumber: number): SceneRecord | undefined {
  appBridge.takeInScript?.();
  return useProductionStore.getState().scenes[shownNumber - 1];
}

export function notFound(shownNumber: number): Failure & { error: string } {
  return { success: false, error: `Scene ${shownNumber} not found` };
}

/** An operation answers, whatever happens. */
export async function attempt<Answer>(
  fallback: string,
  work: () => Answer | Promise<Answer>,
): Promise<Answer | { success: false; error: string }> {
  try {
    return await work();
  } catch (error) {
    return { success: false, error: messageOf(error) || fallback };
  }
}

/** What an operation waited for belongs to the film in which it began. */
export async function whileFilmIsOpen<Answer>(answer: Promise<Answer>): Promise<Answer> {
  const film = projectToken();
  const waited = await answer;
  if (film !== projectToken()) throw new Error("Another film was opened meanwhile.");
  return waited;
}
