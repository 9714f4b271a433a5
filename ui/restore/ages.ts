/*
 * Sorts backups into four ages by the time passed since their timestamp, and gives each group the
 * words it is shown with.
 */
import type { BackupInfo } from "../../bridge/contracts/project.ts";

const hour = 3600_000;

/** Backups grow rarer with their age. */
const ages = [
  { id: "hour", label: "Last hour", rhythm: "10-minute snapshots", upTo: hour },
  { id: "today", label: "Earlier today", rhythm: "hourly · last 24h", upTo: 24 * hour },
  { id: "week", label: "This week", rhythm: "daily snapshots", upTo: 7 * 24 * hour },
  { id: "older", label: "Older", rhythm: "weekly snapshots", upTo: Number.POSITIVE_INFINITY },
] as const;

export interface BackupGroup {
  id: (typeof ages)[number]["id"];
  label: string;
  rhythm: string;
  backups: BackupInfo[];
}

/** Keeps the order of the list; an age without backups is left out. */
export function groupByAge(backups: BackupInfo[], now = Date.now()): BackupGroup[] {
  // The first limit that fits wins, so the ages must stay sorted from young to old. A backup of 90
  // minutes exceeds the hour and lands in today. A timestamp that cannot be parsed compares false
  // with every limit, so that backup is in no group.
  const ageOf = ({ timestamp }: BackupInfo) => ages.find(({ upTo }) => now - Date.parse(timestamp) <= upTo);
  return ages
    .map((age) => ({ ...age, backups: backups.filter((backup) => ageOf(backup) === age) }))
    .filter((group) => group.backups.length > 0);
}
