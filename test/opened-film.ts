import { type OpenedProject, projectNameOf } from "../common/project.ts";
import { emptyProject } from "../main/storage/project-files.ts";

/** What a window is given that opens a film: a blank one, but for what is named. */
export function openedFilm(projectPath: string, film: Partial<OpenedProject> = {}) {
  const name = { projectPath, projectName: projectNameOf(projectPath) };
  return { success: true, ...emptyProject, screenplay: null, ...name, ...film };
}
