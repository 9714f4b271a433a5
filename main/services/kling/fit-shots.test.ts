import { expect, test } from "vitest";
import { cuesIn, dialogueCue } from "../../../common/spoken-lines.ts";
import { spreadOverClips } from "./fit-shots.ts";

test.each([
  ["o3-pro", [5, 5, 5], [[5, 5, 5]]],
  ["v2.6-pro", [5, 5, 5], [[5, 5], [5]]],
  ["v2.6-pro", [12, 2], [[12], [2]]],
  // The shortest shots are filmed for three seconds each.
  [
    undefined,
    [2, 2, 2, 2, 2, 2, 2],
    [
      [2, 2, 2, 2, 2],
      [2, 2],
    ],
  ],
] as const)("on %s, shots of %j seconds are filmed as %j", (model, durations, clips) => {
  const shots = durations.map((duration) => ({ prompt: "Rain", duration }));
  expect(spreadOverClips(shots, model).map((clip) => clip.map(({ duration }) => duration))).toEqual(clips);
});

test("a shot with more lines than a prompt holds goes on in others, and says every word", () => {
  const speech = "It was a long winter, and nobody came. ".repeat(16).trim();
  const prompt = `Close-up of @Element1. ${dialogueCue("ANNA", speech)} ${dialogueCue("BOB", "So?")}`;
  const shots = spreadOverClips([{ prompt, duration: 12 }]).flat();
  expect(shots.map(({ duration }) => duration)).toEqual([4, 4, 4]);
  for (const shot of shots) {
    expect(shot.prompt).toMatch(/^Close-up of @Element1\. +\[ANNA\]: "It was .*nobody came\."/);
    expect(Buffer.byteLength(shot.prompt)).toBeLessThanOrEqual(450);
  }
  const said = shots.flatMap((shot) => cuesIn(shot.prompt)).map((cue) => cue.match(/"(.*)"/)![1]);
  expect(said.join(" ")).toBe(`${speech} So?`);
});

test("a fourth face begins a new clip, on the model that is shown faces", () => {
  const shots = [1, 2, 3, 1, 4, 2].map((n) => ({ prompt: `Close-up of @Element${n}.`, duration: 2 }));
  expect(spreadOverClips(shots.slice(0, 5)).map((clip) => clip.length)).toEqual([4, 1]);
  expect(spreadOverClips(shots.slice(2, 5), "v2.6-pro").map((clip) => clip.length)).toEqual([3]);
});
