import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { closeTakeFlow, generateTake, noteOnTake, rateTake, startTakeFlow, useTakeFlow } from "./flow.ts";
import { estimateTextSeconds, segmentSceneContent } from "./segments.ts";

beforeEach(() => {
  vi.useFakeTimers();
  openFakeWindow();
  useTakesStore.setState({ takes: [] });
  closeTakeFlow();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const words = (count: number) => Array(count).fill("word").join(" ");
const flow = () => useTakeFlow.getState();

test("a scene is measured by what is said and done, and parted before twenty seconds are full", () => {
  const texts = { "": 5, "OLD MAN": 5, "INT. HOUSE - NIGHT\n(beat)\nOne two": 9, [words(40)]: 60 };
  for (const [text, seconds] of Object.entries(texts)) expect(estimateTextSeconds(text)).toBe(seconds);
  const lines = [words(6), "NURSE", words(4), words(12), "", words(2)];
  expect(segmentSceneContent(lines.join("\n"), "INT. BAR")).toEqual([
    {
      segmentNumber: 1,
      description: "INT. BAR - Part 1",
      estimatedDuration: 20,
      content: lines.slice(0, 3).join("\n"),
    },
    { segmentNumber: 2, description: "INT. BAR - Part 2", estimatedDuration: 24, content: `${lines[3]}\n` },
    { segmentNumber: 3, description: "INT. BAR - Part 3", estimatedDuration: 4, content: lines[5] },
  ]);
});

test("only a scene whose first part reaches twenty seconds is offered in parts", () => {
  startTakeFlow(3, "INT. BAR", `${words(9)}\n${words(9)}`);
  expect(flow().step).toBe("generating");
  closeTakeFlow();
  startTakeFlow(3, "INT. BAR", `${words(10)}\n${words(9)}`);
  expect(flow()).toMatchObject({ step: "segmentation", segments: { length: 2 } });
});

test("a take is recorded with its first rating, and changed by the next", async () => {
  const scene = { sceneNumber: 3, sceneHeading: "INT. BAR", sceneContent: "", segmentNumber: 1 };
  const shoot = async () => {
    void generateTake(scene);
    await vi.advanceTimersByTimeAsync(3000);
  };
  await shoot();
  await shoot();
  expect(flow()).toMatchObject({ step: "review", context: { takeNumber: 1 } });
  rateTake("green", "Too fast");
  rateTake("yellow", "Too slow");
  noteOnTake("Just right");
  const { takes } = useTakesStore.getState();
  expect(takes.map(({ metadata }) => metadata)).toMatchObject([
    { rating: "yellow", notesAfterTake: "Just right", filePath: "mock://video/scene_3_seg_1_take_1.mp4" },
  ]);
  await shoot();
  expect(flow()).toMatchObject({ previousNotes: "Just right", takeId: null, context: { takeNumber: 2 } });
});
