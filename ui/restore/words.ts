/*
 * Puts a backup's time, date and contents into English words, with times in the time zone of the
 * machine.
 */
import type { BackupInfo } from "../../bridge/contracts/project.ts";
import { counted } from "../../common/words.ts";

/** How the dialog speaks of a backup. */

export function timeOf({ timestamp }: BackupInfo): string {
  return new Date(timestamp).toLocaleTimeString("en-US", { hour: "numeric", minute: "2-digit" });
}

/**
 * Names weekday, month and day but no year.
 */
export function dateOf({ timestamp }: BackupInfo): string {
  return new Date(timestamp).toLocaleDateString("en-US", {
    weekday: "short",
    month: "short",
    day: "numeric",
  });
}

/**
 * Scenes and words are named even at zero, takes only when there are some.
 */
export function contentsOf({ scenes, words, takes }: BackupInfo): string {
  const parts = [counted(scenes, "scene"), `${words.toLocaleString("en-US")} words`];
  if (takes > 0) parts.push(counted(takes, "take"));
  return parts.join(", ");
}
