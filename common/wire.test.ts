import { expect, test } from "vitest";
import { packFrame, unpackFrame } from "./wire.ts";

test("what crosses the bridge arrives as it left", () => {
  const argument = {
    taken: new Date(1_773_500_966_535),
    sound: new Uint8Array([1, 2, 255]),
    picture: new Uint8Array([3, 4]).buffer,
    rating: undefined,
    duration: Number.NaN,
    frames: [1, undefined, null, -0.5, 5_000_000_000],
    looks: new Map([["noir", new Set(["rain"])]]),
    note: "Who’s there? 🎬",
  };
  const frame = { kind: "request", id: 7, channel: "takes:scan", argument, about: undefined } as const;
  const arrived = unpackFrame(packFrame(frame));
  expect(arrived).toStrictEqual(frame);
});
