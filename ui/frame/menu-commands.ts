import { onStudioEvent } from "../bridge.ts";
import { closeProject, openProject, openRecentProject, requestNewProject } from "../film/film-commands.ts";
import { saveProject, saveProjectAs } from "../film/save-film.ts";
import { useProjectStore } from "../stores/project.ts";

/** What the application menu asks of the open film, in whatever room the user is. */
export function followProjectMenu(): () => void {
  const stops = [
    onStudioEvent("menu:new", requestNewProject),
    onStudioEvent("menu:open", () => {
      goToWrite();
      void openProject();
    }),
    onStudioEvent("menu:openRecentProject", (path) => {
      goToWrite();
      void openRecentProject(path);
    }),
    onStudioEvent("menu:save", saveProject),
    onStudioEvent("menu:saveAs", saveProjectAs),
    onStudioEvent("menu:close", closeProject),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** A film is opened at its script. */
function goToWrite(): void {
  const { appMode, setAppMode } = useProjectStore.getState();
  if (appMode !== "write") setAppMode("write");
}
