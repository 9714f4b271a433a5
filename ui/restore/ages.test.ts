/*
 * Checks the borders between the ages against a fixed now, so that the clock of the machine plays
 * no part.
 */
import { expect, test } from "vitest";
import type { BackupInfo } from "../../bridge/contracts/project.ts";
import { groupByAge } from "./ages.ts";

test("backups are found under their age", () => {
  const now = Date.parse("2026-03-14T15:00:00Z");
  const hour = 3600_000;
  // Each backup is named after its age in hours, so the names that come back tell which group took
  // it.
  const aged = (...hours: number[]) =>
    groupByAge(
      hours.map(
        (age) => ({ name: `${age}`, timestamp: new Date(now - age * hour).toISOString() }) as BackupInfo,
      ),
      now,
    ).map(({ id, backups }) => [id, ...backups.map(({ name }) => Number(name))]);
  // An age that equals a limit stays in the younger group: 24 is still today, 25 is not.
  expect(aged(0, 1, 1.1, 24, 25, 168, 169)).toEqual([
    ["hour", 0, 1],
    ["today", 1.1, 24],
    ["week", 25, 168],
    ["older", 169],
  ]);
  expect(aged(48)).toEqual([["week", 48]]);
});
