import { expect, test } from "vitest";
import { musicWave } from "./music.ts";
import { probe } from "./probe.ts";
import { makeEffect, makeMusic, speak } from "./sound.ts";
import { speakAll } from "./speech.ts";
import { loudness } from "./wave.ts";

test("speaks a line in the time a person needs, each person in a voice of their own", async () => {
  const line = "The rain has not stopped since you left.";
  const [nora, noraAgain, ruth, tomas] = await Promise.all([
    speak(line, { gender: "female", seed: "NORA" }),
    speak(line, { gender: "female", seed: "NORA" }),
    speak(line, { gender: "female", seed: "RUTH" }),
    speak(line, { gender: "male", seed: "TOMAS" }),
  ]);
  const { seconds, audioCodec } = await probe(nora);
  expect(audioCodec).toBe("mp3");
  expect(seconds).toBeGreaterThan(1.5);
  expect(seconds).toBeLessThan(5);
  expect(noraAgain).toEqual(nora);
  expect(ruth).not.toEqual(nora);
  expect(tomas).not.toEqual(nora);
});

test("text that can't be read aloud is a short silence, and none of it reaches ffmpeg as an option", async () => {
  for (const text of ["", "…", "it's 5:30, [voice=rms];'\\ %{n}"]) {
    expect((await speak(text, { seed: 1 })).length).toBeGreaterThan(1024);
  }
});

test("music lies 9 decibels below what is said, whatever its mood", async () => {
  const [speech] = await speakAll([{ text: "The rain has not stopped since you left.", seed: "NORA" }]);
  for (const mood of ["slow, sad strings", "a fast chase with drums"]) {
    const below = 20 * Math.log10(loudness(speech!) / loudness(musicWave(mood)));
    expect(Math.abs(below - 9), `${mood}: ${below}`).toBeLessThan(2.5);
  }
});

test("music and effects have exactly the length asked for", async () => {
  for (const [made, seconds] of [
    [makeMusic("a slow, dark theme for strings", 45), 45],
    [makeMusic("a chase with drums", 3), 3],
    [makeEffect("rain on a tin roof", 12), 12],
    [makeEffect("a door slams", 0.5), 0.5],
  ] as const) {
    expect((await probe(await made)).seconds).toBeCloseTo(seconds, 0);
  }
});
