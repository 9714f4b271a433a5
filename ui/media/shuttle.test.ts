import { expect, it } from "vitest";
import { type ShuttleKey, shuttled } from "./shuttle.ts";
import { formatTimecode } from "./timecode.ts";

it("names the frame that is seen", () => {
  const written = [0, 1 / 24, 2 / 24, 65.5, 3661.5, 0.999, 1.98, Number.NaN].map(formatTimecode);
  expect(written).toEqual([
    "00:00:00:00",
    "00:00:00:01",
    "00:00:00:02",
    "00:01:05:12",
    "01:01:01:12",
    "00:00:01:00",
    "00:00:01:23",
    "00:00:00:00",
  ]);
});

it("shuttles faster with every press, and begins anew after K", () => {
  const after = (keys: string) => [...keys].reduce((speed, key) => shuttled(speed, key as ShuttleKey), 1);
  const speeds = { l: 2, llllll: 32, lllllllk: 1, j: -1, jjj: -4, jjjjjjj: -1, jjjl: 8, llj: -1 };
  expect(Object.fromEntries(Object.keys(speeds).map((keys) => [keys, after(keys)]))).toEqual(speeds);
});
