import path from "node:path";
import { messageOf } from "../../common/result.ts";
import { handlers, refusalOfOtherFilm } from "../handlers.ts";
import {
  libraryFile,
  moveInOldActorLibrary,
  readActorLibrary,
  saveActorLibrary,
} from "../storage/actor-library.ts";
import { plannedChange, writeChange } from "../storage/document-change.ts";
import { keepEarlierState } from "../storage/earlier-states.ts";
import { projectFiles } from "../storage/project-files.ts";
import { emptyGuard } from "../storage/save-guards.ts";
import { filmChanged, type Studio } from "../studio.ts";
import { deleteUnusedVoices, freeVoices } from "./unused-voices.ts";

/** The actors of all films, and who plays what in the open one. */
export function libraryHandlers(studio: Studio) {
  return handlers({
    /** The window does not wait for the answer and saves again soon, so a failed write is only logged. */
    "actor:save-cast"(
      { castActors = [], castAssignments = [], castAuditions = [], deletedActorIds },
      request,
    ) {
      try {
        const { before, library } = saveActorLibrary(studio.folders, castActors, deletedActorIds);
        freeVoices(studio, before, library);
      } catch (error) {
        console.error("[ipc] actor:save-cast global write error:", messageOf(error));
      }

      const refusal = refusalOfOtherFilm(studio, request);
      if (refusal) return refusal;
      const film = studio.project.path;
      if (!film) return { success: true };
      try {
        const changes = [
          plannedChange(path.join(film, projectFiles.castActors), castActors, emptyGuard("cast-actors.json")),
          plannedChange(
            path.join(film, projectFiles.castAssignments),
            castAssignments,
            emptyGuard("cast-assignments.json"),
          ),
          plannedChange(path.join(film, projectFiles.castAuditions), castAuditions),
        ];
        keepEarlierState(studio, film, changes, "cast", { oncePerBurst: true });
        for (const change of changes) writeChange(change);
        filmChanged(studio, { hasUnsavedChanges: true });
      } catch (error) {
        console.error("[ipc] actor:save-cast project write error:", messageOf(error));
      }
      return { success: true };
    },

    "actors:load-global"() {
      try {
        moveInOldActorLibrary(studio.folders);
        const actors = readActorLibrary(studio.folders);
        console.log(`[ipc] Loaded ${actors.length} global actors from ${libraryFile(studio.folders)}`);
        void deleteUnusedVoices(studio);
        return { success: true, actors };
      } catch (error) {
        console.error("[ipc] actors:load-global error:", messageOf(error));
        return { success: false, actors: [], error: messageOf(error) };
      }
    },
  });
}
