import { plainPath } from "../../common/local-path.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { bridge } from "../bridge.ts";
import { projectToken } from "../stores/film.ts";
import { useProjectStore } from "../stores/project.ts";
import { holdSends } from "../stores/send-to-film.ts";
import { saveTakesNow, useTakesStore } from "../stores/takes.ts";

/** Something of the film that has a file of its own on the disk. */
export interface Deletable {
  /** A take may have no file. */
  path: string | undefined;
  /** Whether something else shows the file, which then stays. */
  isShared(): boolean;
  /** Takes it out of the film's records. */
  remove(isShared: boolean): void;
}

export function deletableTake({ id, metadata }: TakeRecord): Deletable {
  return {
    path: metadata.filePath,
    // Every video is one take: nothing else needs its file.
    isShared: () => false,
    remove() {
      useTakesStore.getState().removeTake(id);
      // A save of the whole film would take an empty list for a mistake.
      saveTakesNow();
    },
  };
}

/** Deletes the files and forgets the items. An item whose file can't be deleted stays; gives the reasons. */
export async function deleteCleanupItems(items: readonly Deletable[]): Promise<string[]> {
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
