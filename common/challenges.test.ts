import { expect, test } from "vitest";
import { challengeCatalog } from "./challenge-catalog.ts";
import { activeChallenges } from "./challenges.ts";

test("a step counts only what it asks for", () => {
  const passes = (id: string, stepNumber: number, payload: Record<string, unknown>) =>
    challengeCatalog
      .find((challenge) => challenge.id === id)
      ?.steps.find((step) => step.stepNumber === stepNumber)
      ?.condition(payload);
  const cases: [string, number, Record<string, unknown>, boolean][] = [
    ["challenge-first-film", 1, {}, true],
    ["challenge-first-film", 2, { success: true }, true],
    ["challenge-first-film", 2, { success: "true" }, false],
    ["challenge-first-film", 2, {}, false],
    ["challenge-2", 4, { characterId: "" }, false],
    ["challenge-3", 2, {}, false],
    ["challenge-3", 2, { messageLength: 19 }, false],
    ["challenge-3", 2, { messageLength: 20 }, true],
  ];
  for (const [id, step, payload, expected] of cases) {
    expect(passes(id, step, payload), `${id} ${step} ${JSON.stringify(payload)}`).toBe(expected);
  }
  expect(activeChallenges.map(({ id }) => id)).toEqual(["challenge-first-film"]);
});
