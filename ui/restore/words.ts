import type { BackupInfo } from "../../bridge/contracts/project.ts";

/** How the dialog speaks of a backup. */

export function timeOf({ timestamp }: BackupInfo): string {
  return new Date(timestamp).toLocaleTimeString("en-US", { hour: "numeric", minute: "2-digit" });
}

export function dateOf({ timestamp }: BackupInfo): string {
  return new Date(timestamp).toLocaleDateString("en-US", {
    weekday: "short",
    month: "short",
    day: "numeric",
  });
}

export function sizeOf({ size }: BackupInfo): string {
  if (size < 1024) return `${size} B`;
  if (size < 1024 ** 2) return `${(size / 1024).toFixed(1)} KB`;
  return `${(size / 1024 ** 2).toFixed(1)} MB`;
}

export function contentsOf({ scenes, words, takes }: BackupInfo): string {
  const parts = [counted(scenes, "scene"), `${words.toLocaleString("en-US")} words`];
  if (takes > 0) parts.push(counted(takes, "take"));
  return parts.join(", ");
}

export function counted(count: number, one: string): string {
  return `${count} ${one}${count === 1 ? "" : "s"}`;
}
