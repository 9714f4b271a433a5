import { beforeEach, expect, test } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { keepingAnswer, unfinishedHandlers } from "./unfinished.ts";

let studio: TestStudio;
let unfinished: ReturnType<typeof unfinishedHandlers>;
beforeEach(() => {
  studio = createTestStudio();
  unfinished = unfinishedHandlers(studio);
});

test("an order's answer is found while it is on its way and later, until nobody needs it", async () => {
  const answer = { success: true as const, imagePath: "/face.png" };
  const { promise, resolve } = Promise.withResolvers<typeof answer>();
  const ordered = keepingAnswer(studio, "face.json", () => promise);
  const asked = unfinished["unfinished:answer"]({ name: "face.json" });
  resolve(answer);
  expect([await ordered, await asked]).toEqual([answer, { answer }]);
  expect(await unfinished["unfinished:answer"]({ name: "face.json" })).toEqual({ answer });
  await unfinished["unfinished:forget"]({ names: ["face.json", "unknown"] });
  expect(await unfinished["unfinished:answer"]({ name: "face.json" })).toEqual({ answer: null });

  const refused = { success: false as const, error: "declined" };
  expect(await keepingAnswer(studio, "no.json", async () => refused)).toEqual(refused);
  expect(await unfinished["unfinished:answer"]({ name: "no.json" })).toEqual({ answer: null });
});
