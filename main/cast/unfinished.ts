import fs from "node:fs";
import path from "node:path";
import { pathSegment } from "../../common/path-segments.ts";
import { answering, handlers } from "../handlers.ts";
import { keepWhole } from "../media/media-files.ts";
import type { Studio } from "../studio.ts";

/** What was recorded for actors who aren't stored yet, under names that the window gives. The studio may be started anew
 *  before anybody decides: it lies here until the window says that nobody needs it any more. */
export function unfinishedHandlers(studio: Studio) {
  const fileOf = (name: string) => {
    const folder = path.join(studio.folders.data, "unfinished-actors");
    fs.mkdirSync(folder, { recursive: true });
    return path.join(folder, pathSegment(name));
  };
  return handlers({
    "unfinished:keep-recording": ({ name, recording }) =>
      answering(null, async () => {
        const filePath = fileOf(name);
        await keepWhole(filePath, recording);
        return { success: true, filePath };
      }),
    "unfinished:forget": ({ names }) =>
      answering(null, () => {
        for (const name of names) fs.rmSync(fileOf(name), { force: true });
        return { success: true };
      }),
  });
}
