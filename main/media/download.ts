import fs from "node:fs";
import type http from "node:http";
import path from "node:path";
import { pipeline } from "node:stream/promises";
import { messageOf } from "../../common/result.ts";
import { KnownError } from "../known-error.ts";
import type { Clock } from "../studio.ts";
import { keepAsking } from "./keep-asking.ts";
import { minDownloadBytes } from "./measure.ts";
import { diskTrouble, writeWhole } from "./media-files.ts";

/** Fetches what was rendered and paid for. Trouble that can pass by itself is waited for up to ten minutes; what the
 *  host refuses is asked for three times. */
export function downloadWithRetry(
  clock: Clock,
  url: string,
  filePath: string,
  { tag }: { tag: string },
): Promise<void> {
  let refusals = 0;
  return keepAsking(clock, () => downloadVerified(url, filePath), {
    tag: `[${tag}]`,
    canPass: (error) => (error as DownloadError).canPass ?? ++refusals < 3,
  });
}

/** What was rendered can't be had now. It is no reason to have it rendered again. */
export class DownloadError extends KnownError {
  /** Whether the trouble may pass by itself; unknown when the host refuses. */
  readonly canPass?: boolean;

  constructor(
    message: string,
    {
      canPass,
      kind = "download",
      cause,
    }: { canPass?: boolean; kind?: "download" | "told"; cause?: unknown } = {},
  ) {
    super(message, kind, { cause });
    this.canPass = canPass;
  }
}

/** Downloads a file whole or not at all. */
export async function downloadVerified(
  url: string,
  filePath: string,
  { longestSilence = 60_000 } = {},
): Promise<void> {
  try {
    const { answer, address } = await follow(url, longestSilence);
    const announced = Number(answer.headers["content-length"]) || 0;
    await writeWhole(filePath, async (unfinished) => {
      let size = 0;
      answer.on("data", (piece: Buffer) => {
        size += piece.length;
      });
      const problem = await pipeline(answer, fs.createWriteStream(unfinished)).then(
        () => null,
        (error: NodeJS.ErrnoException) => error,
      );
      const wasCut = problem?.code === "ECONNRESET" && announced > 0;
      if (problem && !wasCut) throw problem;
      if (!wasCut && size < minDownloadBytes) {
        throw new DownloadError(
          `Download produced an empty/truncated file (${size} bytes) from ${withoutKey(address)}`,
          { canPass: true },
        );
      }
      if (size < announced) {
        throw new DownloadError(
          `Download truncated: got ${size} of ${announced} bytes from ${withoutKey(address)}`,
          { canPass: true },
        );
      }
    });
  } catch (error) {
    if (error instanceof DownloadError) throw error;
    const disk = diskTrouble(error, path.dirname(filePath));
    throw new DownloadError(disk ?? `Download failed: ${messageOf(error)}`, {
      // It is not the network's fault.
      kind: disk ? "told" : undefined,
      // A TypeError means that the address is none, and trying again would not help.
      canPass: !disk && !(error instanceof TypeError),
      cause: error,
    });
  }
}

async function follow(url: string, longestSilence: number) {
  let address = url;
  for (let redirects = 0; redirects <= 5; redirects++) {
    const answer = await open(address, longestSilence);
    const status = answer.statusCode ?? 0;
    const isPage = /^text\/html/i.test(answer.headers["content-type"] ?? "");
    if (status === 200 && !isPage) return { answer, address };
    answer.destroy();
    if (status === 200) {
      // Some networks answer everything with their own sign-in page.
      throw new DownloadError("Download failed: a web page came in place of the file", { canPass: true });
    }
    const { location } = answer.headers;
    if (!location || ![301, 302].includes(status)) {
      const canPass = status >= 500 || [408, 429].includes(status) || undefined;
      throw new DownloadError(`Download failed: HTTP ${status}`, { canPass });
    }
    address = new URL(location, address).href;
  }
  throw new DownloadError("Too many redirects");
}

function open(address: string, longestSilence: number): Promise<http.IncomingMessage> {
  return new Promise((resolve, reject) => {
    const { get } = process.getBuiltinModule(address.startsWith("https") ? "node:https" : "node:http");
    const request = get(address, resolve).on("error", reject);
    request.setTimeout(longestSilence, () => {
      request.destroy(new Error(`nothing arrived for ${longestSilence / 1000} seconds`));
    });
  });
}

/** One service wants its key in the address. */
function withoutKey(address: string): string {
  const url = new URL(address);
  if (!url.searchParams.has("key")) return address;
  url.searchParams.delete("key");
  return url.href;
}
