import fs from "node:fs";
import path from "node:path";
import { pathSegment } from "../../common/path-segments.ts";
import { messageOf, type Result } from "../../common/result.ts";
import { answering, handlers } from "../handlers.ts";
import { writeWhole } from "../media/media-files.ts";
import { readJsonSafe } from "../storage/json-file.ts";
import type { Studio } from "../studio.ts";

/** What was ordered or recorded for actors who aren't stored yet, under names that the window gives. The window may be
 *  loaded anew before an answer is there, and the studio started anew before anybody decides: it lies here until the
 *  window says that nobody needs it any more. */

export function unfinishedHandlers(studio: Studio) {
  return handlers({
    async "unfinished:answer"({ name }) {
      const file = fileOf(studio, name);
      return { answer: (await onTheirWay.get(file)) ?? readJsonSafe(file, null) };
    },
    "unfinished:keep-recording": ({ name, recording }) =>
      answering(null, async () => {
        const filePath = fileOf(studio, name);
        await writeWhole(filePath, (unfinished) => fs.promises.writeFile(unfinished, recording));
        return { success: true, filePath };
      }),
    "unfinished:forget": ({ names }) =>
      answering(null, async () => {
        for (const file of names.map((name) => fileOf(studio, name))) {
          await onTheirWay.get(file);
          fs.rmSync(file, { force: true });
        }
        return { success: true };
      }),
  });
}

const onTheirWay = new Map<string, Promise<Result>>();

/** Keeps what an order brings, if it has a name. A failure is nothing to keep. */
export async function keepingAnswer<Answer extends Result>(
  studio: Studio,
  name: string | undefined,
  order: () => Promise<Answer>,
): Promise<Answer> {
  if (!name) return order();
  const file = fileOf(studio, name);
  const coming = order().then(async (answer) => {
    if (answer.success) await keep(file, answer);
    return answer;
  });
  onTheirWay.set(file, coming);
  return coming.finally(() => onTheirWay.delete(file));
}

/** What is paid for reaches the window also when the disk is full. */
async function keep(file: string, answer: Result): Promise<void> {
  await writeWhole(file, (unfinished) => fs.promises.writeFile(unfinished, JSON.stringify(answer))).catch(
    (error) => console.warn("[cast] An order's answer can't be kept:", messageOf(error)),
  );
}

function fileOf({ folders }: Studio, name: string): string {
  const folder = path.join(folders.data, "unfinished-actors");
  fs.mkdirSync(folder, { recursive: true });
  return path.join(folder, pathSegment(name));
}
