import { nameOfTake } from "../../common/takes.ts";
import { dayOf } from "../../common/words.ts";
import { deletableTake } from "../film/delete-items.ts";
import { saveCastNow, useCastStore } from "../stores/cast.ts";
import type { CleanUpItem, FilmMedia } from "./item.ts";

export function takesOf({ takes }: FilmMedia): CleanUpItem[] {
  return takes.map((take) => ({
    ...deletableTake(take),
    id: take.id,
    sceneNumber: take.sceneNumber,
    label: nameOfTake(take),
    remark: `${lengthOf(take.metadata.duration)} · ${take.metadata.rating || "unrated"}`,
    isGreat: take.metadata.rating === "green",
  }));
}

export function auditionsOf({ auditions }: FilmMedia): CleanUpItem[] {
  return auditions.map(({ id, sceneNumber, videoPath, roleAssignments, duration, createdAt }) => ({
    id,
    sceneNumber,
    path: videoPath,
    label: roleAssignments.flatMap(({ roleName }) => roleName || []).join(", ") || "Audition",
    remark: `${lengthOf(duration)} · ${dayOf(createdAt)}`,
    isShared: () => false,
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
