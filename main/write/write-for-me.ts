import type { ScreenplayLine, WriteForMeRequest } from "../../bridge/contracts/write.ts";
import { quarterPagesFor } from "../../common/screenplay/pages.ts";
import type { Studio } from "../studio.ts";
import { parseScreenplayLines, WriteForMeParseError } from "./screenplay-lines.ts";

const writerModelLabel = "claude-sonnet-4-6";
const minTargetSeconds = 5;
const maxTargetSeconds = 180;

export interface Writing {
  lines: ScreenplayLine[];
  model: string;
  usage?: Usage;
}

interface Usage {
  inputTokens: number;
  outputTokens: number;
}

type Order = Omit<WriteForMeRequest, "accessToken">;

/** Has a scene written from an idea, or the script so far gone on with. An answer that is no script is asked for
 *  once more. */
export async function writeForMe(studio: Studio, order: Order, accessToken = ""): Promise<Writing> {
  const write = async (retry: boolean): Promise<Writing> => {
    const { text, usage } = await requestWriteScreenplay(studio, order, retry, accessToken);
    return {
      lines: parseScreenplayLines(text, mostLines(order.targetSeconds)),
      model: writerModelLabel,
      usage,
    };
  };
  try {
    return await write(false);
  } catch (error) {
    if (!(error instanceof WriteForMeParseError)) throw error;
    console.warn("[write-for-me] parse failed, retrying once:", error.message);
    return write(true);
  }
}

/** A page has about 40 lines. */
export function mostLines(targetSeconds = 15): number {
  const seconds = Math.min(maxTargetSeconds, Math.max(minTargetSeconds, Math.round(targetSeconds)));
  return Math.ceil(quarterPagesFor(seconds) / 4) * 40;
}

async function requestWriteScreenplay(
  { env }: Studio,
  order: Order,
  retry: boolean,
  accessToken: string,
): Promise<{ text: string; usage?: Usage }> {
  if (!accessToken) throw new Error('You must be signed in to use "Write it for me".');
  const response = await fetch(`${env.BACKEND_URL}/functions/v1/write-screenplay`, {
    method: "POST",
    headers: {
      "Content-Type": "application/json",
      apikey: env.BACKEND_PUBLISHABLE_KEY ?? "",
      Authorization: `Bearer ${accessToken}`,
    },
    body: JSON.stringify({ ...order, retry }),
  }).catch(({ cause }: Error) => {
    // The error itself may quote the token.
    if (cause instanceof Error) console.warn("[write-for-me] The connection broke:", cause.message);
    throw new Error("There is no connection to the writer. Check your internet connection.");
  });
  if (!response.ok) throw new Error(await refusal(response));
  const answer = (await response.json().catch(() => {
    // As from the login page of a hotel's network.
    throw new Error(noAnswer(response));
  })) as { text?: unknown; usage?: Partial<Usage> } | null;
  if (typeof answer?.text !== "string" || answer.text === "") {
    throw new WriteForMeParseError("empty response from write-screenplay");
  }
  const { text, usage } = answer;
  return {
    text,
    ...(usage && {
      usage: { inputTokens: usage.inputTokens ?? 0, outputTokens: usage.outputTokens ?? 0 },
    }),
  };
}

async function refusal(response: Response): Promise<string> {
  const body = (await response.json().catch(() => null)) as { error?: unknown } | null;
  return typeof body?.error === "string" && body.error ? body.error : noAnswer(response);
}

function noAnswer({ status }: Response): string {
  return `write-screenplay ${status}: the writer can't answer right now. Try again in a few minutes.`;
}
