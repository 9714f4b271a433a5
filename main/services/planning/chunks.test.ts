import { expect, test } from "vitest";
import type { PlannedChunk, PlannedShot } from "../../../common/plans.ts";
import { dialogueCue } from "../../../common/spoken-lines.ts";
import { fitChunk, fitChunks, normalizeChunkDurations, readChunks } from "./chunks.ts";

const shots = (...durations: unknown[]) => durations.map((duration) => ({ prompt: "She turns.", duration }));

test.each([
  ["shots too short to be filmed", shots(0, 2), [3, 3]],
  ["more seconds than the engine takes", shots(4, 4, 4, 4, 4, 4), [4, 4, 4]],
  ["one endless shot", shots(20), [15]],
  ["lengths that are no whole numbers", shots(3.6, null), [4, 5]],
  ["lengths in words", shots("8s", "7 seconds"), [8, 7]],
  ["shots without a prompt", [{ prompt: " " }, { duration: 3 }, ...shots(7), null], [7]],
  ["no list of shots", "three", []],
])("a chunk is cut to what can be filmed: %s", (_, planned, durations) => {
  const [chunk = []] = readChunks({ chunks: [{ shots: planned }] });
  expect(fitChunk(chunk).map(({ duration }) => duration)).toEqual(durations);
});

test("of eight short shots, six are filmed", () => {
  const eight = Array.from({ length: 8 }, (_, i) => ({ description: `${i}`, prompt: "Rain.", duration: 2 }));
  expect(fitChunk(eight).map(({ description }) => description)).toEqual(["0", "1", "2", "3", "4", "5"]);
});

test("what is spoken in shots that find no place is spoken in others", () => {
  const speaking = (...numbers: number[]): PlannedShot => ({
    description: "",
    prompt: ["Anna.", ...numbers.map((number) => dialogueCue("ANNA", `Line ${number}.`))].join(" "),
    duration: 4,
  });
  const silent = { description: "", prompt: "Rain.", duration: 4 };
  expect(fitChunk([silent, ...[1, 2, 3, 4, 5, 6].map((number) => speaking(number)), silent])).toEqual([
    speaking(1, 2),
    speaking(3, 4),
    speaking(5, 6),
  ]);
  expect(fitChunks([[silent], [speaking(1)], [silent, speaking(2)], [speaking(3)]], 2)).toEqual([
    [silent],
    [speaking(1), speaking(2), speaking(3)],
  ]);
});

test("what happens in a shot that finds no place happens in the one ahead", () => {
  const shot = (prompt: string, description = "") => ({ description, prompt, duration: 8 });
  const answer = shot(`Kai nods. ${dialogueCue("KAI", "Yes.")}`);
  expect(fitChunk([answer, shot("Wide shot. The lamp dies.", "The lamp goes out")])).toEqual([
    { ...answer, prompt: `${answer.prompt} The lamp goes out.` },
  ]);
  expect(fitChunk([shot("Rain.", "It rains"), answer])).toEqual([
    { ...answer, prompt: `It rains. ${answer.prompt}` },
  ]);
});

test("a line that moves into another shot brings its face along", () => {
  const shot = (face: number, name: string) => ({
    description: "",
    prompt: `Close-up of @Element${face}. ${dialogueCue(name, "Yes.")}`,
    duration: 8,
  });
  expect(fitChunk([shot(1, "ANNA"), shot(2, "BOB")]).map(({ prompt }) => prompt)).toEqual([
    'Close-up of @Element1. [ANNA]: "Yes." With @Element2 in the shot. [BOB]: "Yes."',
  ]);
});

test.each([
  { target: 40, planned: [1, 2, 6], becomes: [[14], [7, 6], [4, 3, 3, 3]] },
  { target: 14, planned: [6], becomes: [[4, 4, 3, 3]] },
  { target: 100, planned: [1, 1, 1], becomes: [[15], [15], [15]] },
  { target: 0, planned: [2], becomes: [[5, 5]] },
])("a plan is brought to $target seconds", ({ target, planned, becomes }) => {
  const chunks = planned.map(
    (count, chunkIndex): PlannedChunk => ({
      chunkIndex,
      shots: Array.from({ length: count }, () => ({ description: "", prompt: "Rain.", duration: 5 })),
      totalDuration: 5 * count,
      startsAt: 0,
      styleReminder: "",
    }),
  );
  expect(lengthsAt(target, chunks)).toEqual(becomes);
  const last = chunks.at(-1)!;
  expect(last.startsAt + last.totalDuration).toBe(becomes.flat().reduce((sum, seconds) => sum + seconds));
});

test.each([
  ["what is said takes its time, then what was planned", 15, [[25, 0, 0]], [[9, 3, 3]]],
  ["long lines share what there is", 15, [[25, 20, 0]], [[7, 5, 3]]],
  ["a speech may take longer than a clip", 45, [[80], [5]], [[33], [12]]],
  ["a chunk with little to say gives some of its time away", 20, [[27], [0, 3]], [[12], [4, 4]]],
])("%s", (_, target, words, becomes) => {
  const chunks = words.map((shots, chunkIndex): PlannedChunk => {
    const prompts = shots.map((count) => (count > 0 ? dialogueCue("ANNA", "word ".repeat(count)) : "Rain."));
    const planned = prompts.map((prompt) => ({ description: "", prompt, duration: 3 }));
    return { chunkIndex, shots: planned, totalDuration: 0, startsAt: 0, styleReminder: "" };
  });
  expect(lengthsAt(target, chunks)).toEqual(becomes);
});

function lengthsAt(target: number, chunks: PlannedChunk[]): number[][] {
  normalizeChunkDurations(chunks, target);
  return chunks.map((chunk) => chunk.shots.map(({ duration }) => duration));
}
