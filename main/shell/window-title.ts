import { projectNameOf } from "../../common/project.ts";
import type { Studio } from "../studio.ts";

/** "Night Shoot • — Quillo Zurere". Called after every change of the open film or of its unsaved flag. */
export function updateWindowTitle(studio: Studio): void {
  const { path, hasUnsavedChanges } = studio.project;
  const name = path ? `${projectNameOf(path)}${hasUnsavedChanges ? " •" : ""}` : "Untitled";
  studio.desktop.windows()[0]?.setTitle(`${name} — Quillo Zurere`);
}
