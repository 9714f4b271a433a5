import { backendClient } from "../backend.ts";
import type { WindowEvents } from "../window-events.ts";

export type CompletedChallenge = WindowEvents["challenge:complete"];

/** The challenges that a user has completed, as the backend knows them; null when it can't be asked. */
export async function readCompleted(userId: string): Promise<string[] | null> {
  const { data } = await backendClient
    .from("zrt_challenges_completed")
    .select("challenge_id")
    .eq("user_id", userId);
  return data?.map(({ challenge_id }) => challenge_id) ?? null;
}

/** Notes the completion and pays its points, once in a user's life. What fails is not tried again. */
export async function payForChallenge(userId: string, challenge: CompletedChallenge): Promise<void> {
  const { challengeId, challengeNumber, title, points } = challenge;
  // Not every backend refuses to note the same completion twice.
  const paid = await readCompleted(userId);
  if (!paid || paid.includes(challengeId)) return;
  const noted = await backendClient
    .from("zrt_challenges_completed")
    .insert({ user_id: userId, challenge_id: challengeId });
  if (noted.error) return;
  await backendClient
    .from("zrt_transactions")
    .insert({ user_id: userId, amount: points, description: `Challenge ${challengeNumber}: ${title}` });
  await backendClient.rpc("increment_zrt_balance", { p_user_id: userId, p_amount: points });
}
