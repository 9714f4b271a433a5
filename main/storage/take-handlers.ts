import path from "node:path";
import { pathSegment, wholeSceneNumber } from "../../common/path-segments.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { dismissed, handlers, inOpenFilm, noProjectOpen, noWindow } from "../handlers.ts";
import { filmChanged, type Studio } from "../studio.ts";
import { writeDocument } from "./film-change.ts";
import { projectMediaRoot } from "./media-folder.ts";
import { copyToScene, importedVideos, importFiles, mediaExtensions } from "./media-import.ts";
import { forgetMissingTakes, noteMissingTakes, returnedTakes } from "./missing-takes.ts";
import { rememberRemovedTakes, removedTakes, takesOnItsDisk } from "./removed-takes.ts";
import { type IsFilmedIn, scanTakes, unknownRestyles, unknownSounds } from "./take-scan.ts";

/** Takes, videos and sounds from outside, and the report on the film. `onScanned` hears of a film's media whose takes
 *  are all found. */
export function takeHandlers(
  studio: Studio,
  isFilmedIn: IsFilmedIn = () => false,
  onScanned: (mediaRoot: string) => void = () => {},
) {
  const running = new Map<string, Promise<TakeRecord[]>>();

  return handlers({
    "takes:scan-from-disk": async (projectName) => {
      const film = studio.project.path;
      try {
        const mediaRoot = film
          ? projectMediaRoot(studio.folders, film)
          : path.join(studio.folders.films, pathSegment(projectName));
        let scan = running.get(mediaRoot);
        if (!scan) {
          scan = scanTakes(studio, mediaRoot, isFilmedIn).finally(() => running.delete(mediaRoot));
          running.set(mediaRoot, scan);
          scan.then(
            () => onScanned(mediaRoot),
            () => {},
          );
        }
        const takes = await scan;
        if (!film) return { success: true, takes, deleted: [] };
        const restyled = await unknownRestyles(studio, film, mediaRoot);
        const sounds = await unknownSounds(studio, film, mediaRoot);
        const returned = returnedTakes(studio, film);
        const known = new Set([
          ...removedTakes(studio, film),
          ...takesOnItsDisk(studio, film),
          ...returned.map(({ metadata }) => metadata.filePath),
        ]);
        const found = known.size
          ? [...takes.filter(({ metadata }) => !known.has(metadata.filePath)), ...returned]
          : takes;
        return { success: true, takes: found, deleted: noteMissingTakes(studio, film), restyled, sounds };
      } catch (error) {
        console.error("[takes] Scan from disk error:", error);
        return { success: true, takes: [] };
      }
    },

    /** An empty list is written too: the last take may have been deleted. */
    "takes:save-immediately": (takes, request) =>
      inOpenFilm(
        studio,
        request,
        (film) => {
          rememberRemovedTakes(studio, film, request.about?.removedTakes ?? []);
          writeDocument(studio, film, "takes", takes);
          filmChanged(studio, { hasUnsavedChanges: true });
          forgetMissingTakes(studio, film, takes);
          return { success: true };
        },
        "[takes] Immediate save error:",
      ),

    "media:importDropped": (files, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => ({ success: true, ...(await importFiles(film, files)) }),
        "Import dropped media error:",
      ),
    "media:import": (_, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => {
          if (!studio.desktop.windows().length) return noWindow;
          const { canceled, filePaths } = await studio.desktop.showOpenDialog({
            title: "Import Media",
            properties: ["openFile", "multiSelections"],
            filters: [{ name: "Media Files", extensions: mediaExtensions }],
          });
          if (canceled || !filePaths.length) return dismissed;
          return { success: true, ...(await importFiles(film, filePaths)) };
        },
        "Import media error:",
      ),
    "takes:list-imports": () => {
      const film = studio.project.path;
      return film
        ? { success: true, files: importedVideos(studio.folders, film) }
        : { ...noProjectOpen, files: [] };
    },
    "takes:move-to-scene": ({ srcPath, sceneNumber }, request) =>
      inOpenFilm(studio, request, async (film) => {
        const copy = await copyToScene(studio, film, srcPath, wholeSceneNumber(sceneNumber));
        filmChanged(studio, { hasUnsavedChanges: true });
        return { success: true, sceneNumber, ...copy };
      }),

    "project:generate-bible": (_, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => {
          const { generateProjectBible } = await import("./project-bible.ts");
          return { success: true, bibleText: generateProjectBible(film) };
        },
        "[project:generate-bible]",
      ),
  });
}
