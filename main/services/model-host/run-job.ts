import { messageOf } from "../../../common/result.ts";
import { keepAsking } from "../../media/keep-asking.ts";
import type { ModelHost } from "./connect.ts";
import { LostJobError, ModelHostError } from "./errors.ts";

export interface JobListeners {
  onQueued?: (requestId: string) => void;
  /** Hears each line that the model writes while it works. */
  onLog?: (message: string) => void;
}

/** Has a model do one job and answers what it made. The job is started once. From then on it is paid for: when the
 *  connection is lost or the token runs out, the same job is asked for again. */
export async function runJob<Output>(
  host: ModelHost,
  endpoint: string,
  input: Record<string, unknown>,
  { onQueued, onLog }: JobListeners = {},
): Promise<{ data: Output; requestId: string }> {
  const { queue } = host.client;
  const { request_id: requestId } = await queue.submit(endpoint, { input });
  if (!requestId) throw new ModelHostError({ reason: "The model host did not say that it took the job." });
  onQueued?.(requestId);

  const heard = new Set<string>();
  const logs = onLog !== undefined;
  for (;;) {
    const state = await ask(host, requestId, () => queue.status(endpoint, { requestId, logs }), [500]);
    if (state.status === "COMPLETED") break;
    // Each answer repeats the lines of the one before.
    for (const { timestamp, message } of (state.status === "IN_PROGRESS" && state.logs) || []) {
      if (!heard.has(timestamp + message)) onLog?.(message);
      heard.add(timestamp + message);
    }
    await host.clock.sleep(1000);
  }
  const { data } = await ask(host, requestId, () => queue.result(endpoint, { requestId }));
  return { data: data as Output, requestId };
}

/** Repeats a question about a running job until it is answered. */
function ask<Answer>(
  { clock }: ModelHost,
  requestId: string,
  question: () => Promise<Answer>,
  alsoAstray: number[] = [],
): Promise<Answer> {
  const canPass = (error: unknown) => wentAstray(error as ModelHostError, alsoAstray);
  return keepAsking(clock, question, { tag: `[model-host] ${requestId}:`, canPass }).catch((error) => {
    throw canPass(error) ? new LostJobError(requestId, messageOf(error)) : error;
  });
}

/** Whether the question was lost on its way or turned away at the door. A model that failed lists `detail`s. */
function wentAstray({ status, body }: ModelHostError, alsoAstray: number[]): boolean {
  if (status === undefined) return true;
  if (Array.isArray((Object(body) as { detail?: unknown }).detail)) return false;
  return [401, 403, 408, 429, 502, 503, 504, ...alsoAstray].includes(status);
}
