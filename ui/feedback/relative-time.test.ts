import { expect, test } from "vitest";
import { formatRelativeTime } from "./relative-time.ts";

test("times are told in the largest unit that fits", () => {
  const now = Date.parse("2026-03-14T15:00:00Z");
  const minute = 60_000;
  const day = 24 * 60 * minute;
  const ago = (ms: number) => formatRelativeTime(new Date(now - ms).toISOString(), now);
  expect([-5000, 59_000, 90_000, 59 * minute, 180 * minute, day, 30 * day].map(ago)).toEqual([
    "just now",
    "just now",
    "1m ago",
    "59m ago",
    "3h ago",
    "1d ago",
    "30d ago",
  ]);
  expect(ago(40 * day)).toBe(new Date(now - 40 * day).toLocaleDateString());
});
