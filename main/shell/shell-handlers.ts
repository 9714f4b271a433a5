import fs from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { isPathSegment } from "../../common/path-segments.ts";
import { projectNameOf } from "../../common/project.ts";
import { failure, messageOf } from "../../common/result.ts";
import { broadcastToWindows, handlers, inOpenFilm, refusalOfOtherFilm } from "../handlers.ts";
import { isOnDisk } from "../media/media-files.ts";
import { formerPlaces } from "../renamed-film.ts";
import { googleAiKey } from "../services/gemini/client.ts";
import { writeDocument } from "../storage/film-change.ts";
import { flushProject } from "../storage/flush-project.ts";
import { isFileOfOpenFilm } from "../storage/media-folder.ts";
import { otherFilmShowing } from "../storage/other-films.ts";
import { mergePreferences, readPreferences, readRecentProjects } from "../storage/preferences.ts";
import { filmChanged, type Studio } from "../studio.ts";
import { saveMarkupConfig } from "./markup.ts";

/** The open film's status, preferences, files, links and the administrator's prices. */
export function shellHandlers(studio: Studio) {
  const { project, desktop, env } = studio;

  function forgetProject(): { success: true } {
    filmChanged(studio, { path: null, hasUnsavedChanges: false });
    return { success: true };
  }

  function markUnsaved(): { success: true } {
    filmChanged(studio, { hasUnsavedChanges: true });
    return { success: true };
  }

  return handlers({
    "project:getCurrentInfo": () => ({
      projectPath: project.path,
      projectName: project.path && projectNameOf(project.path),
      hasUnsavedChanges: project.path !== null && project.hasUnsavedChanges,
      formerPaths: formerPlaces(studio),
    }),
    "project:markUnsaved": markUnsaved,
    "project:close": forgetProject,
    "project:reset": forgetProject,
    async "project:close-ui"() {
      // A film that is forgotten takes no more saves.
      for (const window of desktop.windows()) {
        const { error } = await flushProject(window, { mayAsk: false });
        if (error) return { success: false, error };
      }
      forgetProject();
      broadcastToWindows(studio, "menu:close", null);
      return { success: true };
    },
    "project:getRecentProjects": () => readRecentProjects(studio),

    "preferences:save"(changes) {
      try {
        mergePreferences(studio, changes);
        return { success: true };
      } catch (error) {
        return failure(error);
      }
    },
    "preferences:load": () => readPreferences(studio),

    "styles:save-immediately": (settings, request) =>
      inOpenFilm(
        studio,
        request,
        (film) => {
          writeDocument(studio, film, "settings", settings);
          return markUnsaved();
        },
        "[styles] Immediate save error:",
      ),

    "tutorial:get-video-path"(id) {
      const found = tutorialVideo(path.join(studio.folders.program, "resources/tutorials"), id);
      return found ? { success: true, path: found } : { success: false, error: "Tutorial video not found" };
    },

    "app:getConfig": () => ({
      hasElevenLabsKey: Boolean(env.ELEVENLABS_API_KEY),
      hasOpenAiKey: Boolean(env.OPENAI_API_KEY),
      hasAnthropicKey: true,
      hasReplicateKey: false,
      hasFalKey: true,
      hasRunwayKey: Boolean(env.RUNWAYML_API_KEY),
      hasStabilityKey: Boolean(env.STABILITY_API_KEY),
      hasGoogleAiKey: Boolean(googleAiKey(env)),
    }),

    "shell:open-url"(url) {
      // The caller is not told of a failure; it reaches the error log as an unhandled rejection.
      void desktop.openUrl(url);
    },
    "shell:reveal-in-finder": (file) => desktop.revealFile(file),
    "dialog:show-save": (options) => desktop.showSaveDialog({ ...options, properties: ["createDirectory"] }),

    /** Where a film is named, files that are not its own are left alone, and so are those that its copies show. */
    "file:delete"(file, request) {
      const refusal = refusalOfOtherFilm(studio, request);
      if (refusal) return refusal;
      try {
        if (request.about && !isFileOfOpenFilm(studio, file)) return { success: true, kept: true };
        const other = request.about && otherFilmShowing(studio, file);
        if (other) {
          const name = projectNameOf(other);
          return { success: false, error: `The film “${name}” uses the same file. Delete it there first.` };
        }
        fs.rmSync(file, { force: true });
        return { success: true };
      } catch (error) {
        return failure(error);
      }
    },
    "image:read-file"({ imagePath }) {
      try {
        if (!isOnDisk(imagePath)) return { success: false, error: "Image file not found." };
        const imageBase64 = fs.readFileSync(imagePath, "base64");
        return { success: true, imageBase64, mimeType: "image/png" };
      } catch (error) {
        return failure(error);
      }
    },
    async "debug:check-path"(rawPath) {
      const stat = await fs.promises.stat(rawPath).catch(() => null);
      const check = {
        exists: stat !== null,
        fileSize: stat?.size ?? null,
        rawPath,
        fileUrl: pathToFileURL(rawPath).href,
      };
      console.log("[debug:check-path] rawPath:", rawPath);
      console.log(
        "[debug:check-path] exists:",
        check.exists,
        "| size:",
        check.fileSize,
        "| fileUrl:",
        check.fileUrl,
      );
      return check;
    },

    "admin:get-markup-config": () => ({ success: true, config: { ...studio.markup } }),
    "admin:set-markup-config"(config) {
      try {
        saveMarkupConfig(studio, config);
        return { success: true };
      } catch (error) {
        console.error("[admin] set-markup-config error:", messageOf(error));
        return failure(error);
      }
    },
  });
}

function tutorialVideo(folder: string, id: string): string | undefined {
  if (!isPathSegment(id)) return undefined;
  return [".mp4", ".MOV", ".mov", ".m4v"]
    .map((extension) => path.join(folder, id + extension))
    .find((file) => fs.existsSync(file));
}
