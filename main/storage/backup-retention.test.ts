import { expect, test } from "vitest";
import { backupsToKeep } from "./backup-retention.ts";

const hour = 3_600_000;
const day = 24 * hour;
const at = (text: string) => new Date(text).getTime();

test("backups thin out with age", () => {
  const now = at("2026-03-14T15:30:00Z");
  const kept = (...times: string[]) =>
    [...backupsToKeep(times.map(at), now)]
      .sort((a, b) => b - a)
      .map((time) => new Date(time).toISOString().slice(5, 16));

  expect(kept("2026-03-14T15:20Z", "2026-03-14T15:10Z", "2026-03-14T14:30Z")).toHaveLength(3);
  expect(kept("2026-03-14T13:50Z", "2026-03-14T13:10Z", "2026-03-14T12:59Z")).toEqual([
    "03-14T13:50",
    "03-14T12:59",
  ]);
  expect(kept("2026-03-12T23:00Z", "2026-03-12T01:00Z", "2026-03-11T23:59Z")).toEqual([
    "03-12T23:00",
    "03-11T23:59",
  ]);
  expect(kept("2026-04-01T00:00Z")).toEqual(["04-01T00:00"]);
});

test("a year of daily and hourly saves leaves a handful of backups", () => {
  const now = at("2026-03-14T15:30:00Z");
  const everyHour = Array.from({ length: 400 * 24 }, (_, index) => now - index * hour);
  const kept = [...backupsToKeep(everyHour, now)];
  const between = (from: number, to: number) =>
    kept.filter((time) => now - time > from && now - time <= to).length;
  expect(between(-1, hour)).toBe(2);
  expect(between(hour, day)).toBe(23);
  expect(between(day, 7 * day)).toBeLessThanOrEqual(7);
  expect(between(7 * day, 28 * day)).toBeLessThanOrEqual(5);
  expect(between(28 * day, 400 * day)).toBeLessThanOrEqual(13);
  expect(Math.min(...kept)).toBeLessThan(now - 300 * day);
});
