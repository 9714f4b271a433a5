import fs from "node:fs";
import path from "node:path";
import { uniqueTime } from "../../common/identifiers.ts";
import { pathSegment } from "../../common/path-segments.ts";
import { handlers, inOpenFilm } from "../handlers.ts";
import { copyWhole } from "../media/media-files.ts";
import { projectMediaRoot } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";

/** The pictures that a film keeps by place, person and mood. */
export function lookbookHandlers(studio: Studio) {
  return handlers({
    "render:save-image": ({ srcPath, section }, request) =>
      inOpenFilm(studio, request, async (film) => {
        if (!fs.existsSync(srcPath)) return { success: false, error: "Source file not found" };
        const folder = path.join(projectMediaRoot(studio.folders, film), "Zurere", pathSegment(section));
        const savedPath = path.join(folder, savedName(studio, srcPath));
        fs.mkdirSync(folder, { recursive: true });
        await copyWhole(srcPath, savedPath);
        console.log(`[render] saved → ${savedPath}`);
        return { success: true, savedPath };
      }),
  });
}

function savedName({ clock }: Studio, srcPath: string): string {
  return `saved-${uniqueTime(clock.now())}-${path.basename(srcPath)}`;
}
