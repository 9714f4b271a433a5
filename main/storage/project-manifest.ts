import path from "node:path";
import type { ProjectManifest } from "../../common/project.ts";
import { isPlainFile } from "../../desktop/replace-file.ts";
import { currentDocument } from "./current-document.ts";
import { plannedChange, writeChange } from "./document-change.ts";
import { manifestFile } from "./project-files.ts";

/** Empty when there is none, or a damaged one: it holds nothing that is worth keeping a film closed for. Films are asked
 *  too that only lie beside the open one, and that nobody would open. */
export function readManifest(projectPath: string): ProjectManifest {
  const file = path.join(projectPath, manifestFile);
  const present = isPlainFile(file) ? currentDocument(file) : null;
  return { ...(present && "value" in present && (present.value as ProjectManifest | null)) };
}

/** Keeps everything else that is written there. */
export function changeManifest(projectPath: string, changes: ProjectManifest): void {
  const file = path.join(projectPath, manifestFile);
  writeChange(plannedChange(file, { ...readManifest(projectPath), ...changes }));
}
