import { plainPath } from "../../common/local-path.ts";
import { bridge } from "../bridge.ts";
import { holdSends, projectToken } from "../stores/film.ts";
import { useProjectStore } from "../stores/project.ts";
import type { CleanUpItem } from "./item.ts";

/** Deletes the files and forgets the items. An item whose file can't be deleted stays; gives the reasons. */
export async function deleteCleanupItems(items: CleanUpItem[]): Promise<string[]> {
  const film = projectToken();
  const projectPath = useProjectStore.getState().currentProject?.path;
  const reasons: string[] = [];
  const writeRecords = holdSends();
  try {
    // The last one first: what is left of a storyboard keeps its positions.
    for (const { path, isShared, remove } of items.toReversed()) {
      const stays = isShared();
      if (path && !stays) {
        const answer = await bridge()!.deleteFile(plainPath(path), { projectPath });
        if (projectToken() !== film) break;
        if (!answer.success) {
          reasons.push(answer.error ?? `${path} could not be deleted.`);
          continue;
        }
      }
      remove(stays);
    }
  } finally {
    writeRecords();
  }
  return reasons;
}
