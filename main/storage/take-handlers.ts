import path from "node:path";
import { pathSegment, wholeSceneNumber } from "../../common/path-segments.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { answering, dismissed, handlers, noProjectOpen, noWindow, refusalOfOtherFilm } from "../handlers.ts";
import { filmChanged, type Studio } from "../studio.ts";
import { plannedChange, writeChange } from "./document-change.ts";
import { projectMediaRoot } from "./media-folder.ts";
import { copyToScene, importedVideos, importFiles, mediaExtensions } from "./media-import.ts";
import { projectFiles } from "./project-files.ts";
import { createSnapshot } from "./snapshots.ts";
import { scanTakes } from "./take-scan.ts";

/** Takes, videos and sounds from outside, and the report on the film. */
export function takeHandlers(studio: Studio) {
  const running = new Map<string, Promise<TakeRecord[]>>();

  return handlers({
    "takes:scan-from-disk": async (projectName) => {
      try {
        const mediaRoot = studio.project.path
          ? projectMediaRoot(studio.folders, studio.project.path, projectName)
          : path.join(studio.folders.films, pathSegment(projectName));
        let scan = running.get(mediaRoot);
        if (!scan) {
          scan = scanTakes(studio, mediaRoot).finally(() => running.delete(mediaRoot));
          running.set(mediaRoot, scan);
        }
        return { success: true, takes: await scan };
      } catch (error) {
        console.error("[takes] Scan from disk error:", error);
        return { success: true, takes: [] };
      }
    },

    /** An empty list is written too: the last take may have been deleted. */
    "takes:save-immediately": (takes, request) => {
      const film = studio.project.path;
      if (!film) return noProjectOpen;
      const refusal = refusalOfOtherFilm(studio, request);
      if (refusal) return refusal;
      return answering("[takes] Immediate save error:", () => {
        const change = plannedChange(path.join(film, projectFiles.takes), takes);
        createSnapshot(studio, "takes", { changes: [change] });
        writeChange(change);
        filmChanged(studio, { hasUnsavedChanges: true });
        return { success: true };
      });
    },

    "media:importDropped": (files) => {
      const film = studio.project.path;
      if (!film) return noProjectOpen;
      return answering("Import dropped media error:", async () => ({
        success: true,
        ...(await importFiles(film, files)),
      }));
    },
    "media:import": () => {
      const film = studio.project.path;
      if (!film) return noProjectOpen;
      if (!studio.desktop.windows().length) return noWindow;
      return answering("Import media error:", async () => {
        const { canceled, filePaths } = await studio.desktop.showOpenDialog({
          title: "Import Media",
          properties: ["openFile", "multiSelections"],
          filters: [{ name: "Media Files", extensions: mediaExtensions }],
        });
        if (canceled || !filePaths.length) return dismissed;
        return { success: true, ...(await importFiles(film, filePaths)) };
      });
    },
    "takes:list-imports": () => {
      const film = studio.project.path;
      return film ? { success: true, files: importedVideos(film) } : { ...noProjectOpen, files: [] };
    },
    "takes:move-to-scene": ({ srcPath, sceneNumber }) => {
      const film = studio.project.path;
      if (!film) return noProjectOpen;
      return answering(null, async () => {
        const copy = await copyToScene(studio, film, srcPath, wholeSceneNumber(sceneNumber));
        filmChanged(studio, { hasUnsavedChanges: true });
        return { success: true, sceneNumber, ...copy };
      });
    },

    "project:generate-bible": () => {
      const film = studio.project.path;
      if (!film) return noProjectOpen;
      return answering("[project:generate-bible]", async () => {
        const { generateProjectBible } = await import("./project-bible.ts");
        return { success: true, bibleText: generateProjectBible(film) };
      });
    },
  });
}
