import { expect, test } from "vitest";
import { clockTime, fileSize, formatRelativeTime } from "./words.ts";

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

test("lengths and sizes", () => {
  expect([0, 7.9, 92, 750, 3725, Number.NaN].map(clockTime)).toEqual([
    "0:00",
    "0:07",
    "1:32",
    "12:30",
    "62:05",
    "0:00",
  ]);
  expect([0, 1023, 1024, 1024 ** 2 - 1, 1024 ** 2, 2.5 * 1024 ** 3].map(fileSize)).toEqual([
    "0 B",
    "1023 B",
    "1.0 KB",
    "1024.0 KB",
    "1.0 MB",
    "2.5 GB",
  ]);
});
