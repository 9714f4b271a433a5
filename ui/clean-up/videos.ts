import { dayOf } from "../../common/words.ts";
import { saveCastNow, useCastStore } from "../stores/cast.ts";
import { saveTakesNow, useTakesStore } from "../stores/takes.ts";
import type { CleanUpItem, FilmMedia } from "./item.ts";

/** Every video is one take or one audition: nothing else needs its file. */
const isShared = () => false;

export function takesOf({ takes }: FilmMedia): CleanUpItem[] {
  return takes.map(({ id, sceneNumber, takeNumber, metadata }) => ({
    id,
    sceneNumber,
    path: metadata.filePath,
    label: metadata.coverageLabel || `Take ${takeNumber}`,
    remark: `${lengthOf(metadata.duration)} · ${metadata.rating || "unrated"}`,
    isGreat: metadata.rating === "green",
    isShared,
    remove() {
      useTakesStore.getState().removeTake(id);
      // A save of the whole film would take an empty list for a mistake.
      saveTakesNow();
    },
  }));
}

export function auditionsOf({ auditions }: FilmMedia): CleanUpItem[] {
  return auditions.map(({ id, sceneNumber, videoPath, roleAssignments, duration, createdAt }) => ({
    id,
    sceneNumber,
    path: videoPath,
    label: roleAssignments.flatMap(({ roleName }) => roleName || []).join(", ") || "Audition",
    remark: `${lengthOf(duration)} · ${dayOf(createdAt)}`,
    isShared,
    remove() {
      useCastStore.getState().removeAudition(id);
      saveCastNow();
    },
  }));
}

function lengthOf(duration = 0): string {
  const seconds = Math.round(duration);
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
}
