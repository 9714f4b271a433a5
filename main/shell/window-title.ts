import { projectNameOf } from "../../common/project.ts";
import type { Studio } from "../studio.ts";

/** "Night Shoot • — Quillo Zurere". */
export function updateWindowTitle(studio: Studio): void {
  const { path, hasUnsavedChanges } = studio.project;
  const name = path ? `${projectNameOf(path)}${hasUnsavedChanges ? " •" : ""}` : "Untitled";
  studio.desktop.windows()[0]?.setTitle(`${name} — Quillo Zurere`);
}
