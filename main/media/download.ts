import fs from "node:fs";
import http from "node:http";
import https from "node:https";
import { pipeline } from "node:stream/promises";
import { messageOf } from "../../common/result.ts";
import type { Clock } from "../studio.ts";
import { isOffline, keepAsking } from "./keep-asking.ts";
import { minDownloadBytes } from "./measure.ts";
import { writeWhole } from "./media-files.ts";

/** Fetches what was rendered and paid for, up to three times from the same address. A machine that is offline waits
 *  for its network and uses up none of them. */
export async function downloadWithRetry(
  clock: Clock,
  url: string,
  filePath: string,
  { tag, attempts = 3 }: { tag: string; attempts?: number },
): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await keepAsking(clock, () => downloadVerified(url, filePath), {
        tag: `[${tag}]`,
        canPass: isOffline,
      });
    } catch (error) {
      const isLast = attempt >= attempts || isOffline(error);
      console.warn(
        `[${tag}] download attempt ${attempt}/${attempts} failed (${messageOf(error)})${isLast ? "" : " — retrying"}`,
      );
      if (isLast) throw error;
    }
    await clock.sleep(2000 * attempt);
  }
}

/** Downloads a file whole or not at all. Whoever explains a failed render knows these messages by their words. */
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
        );
      }
      if (size < announced) {
        throw new DownloadError(
          `Download truncated: got ${size} of ${announced} bytes from ${withoutKey(address)}`,
        );
      }
    });
  } catch (error) {
    throw error instanceof DownloadError
      ? error
      : new DownloadError(`Download failed: ${messageOf(error)}`, { cause: error });
  }
}

class DownloadError extends Error {}

async function follow(url: string, longestSilence: number) {
  let address = url;
  for (let redirects = 0; redirects <= 5; redirects++) {
    const answer = await open(address, longestSilence);
    if (answer.statusCode === 200) return { answer, address };
    answer.destroy();
    const { location } = answer.headers;
    if (!location || ![301, 302].includes(answer.statusCode ?? 0)) {
      throw new DownloadError(`Download failed: HTTP ${answer.statusCode}`);
    }
    address = new URL(location, address).href;
  }
  throw new DownloadError("Too many redirects");
}

function open(address: string, longestSilence: number): Promise<http.IncomingMessage> {
  return new Promise((resolve, reject) => {
    const { get } = address.startsWith("https") ? https : http;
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
