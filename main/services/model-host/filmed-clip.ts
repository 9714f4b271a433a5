import fs from "node:fs";
import path from "node:path";
import { downloadWithRetry } from "../../media/download.ts";
import type { Clock } from "../../studio.ts";
import { assertPlayable } from "../video-render.ts";

/** What every video model answers with. */
export interface FilmedClip {
  video?: { url?: string };
  seed?: number;
}

/** Brings a clip home and answers its address at the model host. `problem` is what to say when there is none. */
export async function fetchClip(
  clock: Clock,
  clip: FilmedClip | undefined,
  filePath: string,
  { tag, problem }: { tag: string; problem: string },
): Promise<string> {
  const url = clip?.video?.url;
  if (!url) throw new Error(problem);
  // Paid for: whatever happens now, the log tells where the clip is.
  console.log(`[${tag}] Filmed → ${url}`);
  fs.mkdirSync(path.dirname(filePath), { recursive: true });
  await downloadWithRetry(clock, url, filePath, { tag });
  await assertPlayable(filePath, `[${tag}]`);
  return url;
}
