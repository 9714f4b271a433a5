import { messageOf } from "../../common/result.ts";
import type { Clock } from "../studio.ts";

const tenMinutes = 10 * 60_000;

/** Asks again, with longer and longer pauses, as long as `canPass` says that the trouble may pass by itself. After
 *  `patience` milliseconds of pauses it throws what went wrong last. Only for what costs nothing to repeat. */
export async function keepAsking<Answer>(
  clock: Clock,
  question: () => Promise<Answer>,
  { tag, canPass, patience = tenMinutes }: Patience,
): Promise<Answer> {
  let waited = 0;
  for (let pause = 2000; ; pause = Math.min(2 * pause, 30_000)) {
    try {
      return await question();
    } catch (error) {
      if (!canPass(error) || waited >= patience) throw error;
      console.warn(`${tag} No answer (${messageOf(error)}) — asking again in ${pause / 1000}s…`);
    }
    await clock.sleep(pause);
    waited += pause;
  }
}

interface Patience {
  /** Begins the lines of the log. */
  tag: string;
  canPass: (error: unknown) => boolean;
  patience?: number;
}

/** For the start of paid work: an order that never left the machine can be given again. Without this patience, a short
 *  time without a network would cost a long scene the clips that are already filmed. */
export const untilOnline = { canPass: isOffline, patience: 30_000 };

/** Whether the machine found no way to the service at all, as without a network: then nothing was ordered either. */
export function isOffline(error: unknown): boolean {
  const { cause } = Object(error) as Error;
  // Several addresses were tried, and none answered.
  if (cause instanceof AggregateError) return true;
  return noWay.includes((Object(cause) as NodeJS.ErrnoException).code ?? "");
}

const noWay = [
  ...["ENOTFOUND", "EAI_AGAIN", "ENETDOWN", "ENETUNREACH", "EHOSTUNREACH", "ECONNREFUSED"],
  "UND_ERR_CONNECT_TIMEOUT",
];
