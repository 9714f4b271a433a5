import { expect, test } from "vitest";
import { headshotPrompt, headshotSetting } from "./headshot-prompt.ts";

test("a headshot's prompt says what is known and nothing else", () => {
  expect(headshotPrompt({ age: Number.NaN, hairStyle: "curly", description: "" })).toBe(headshotSetting);
  const person = { gender: "female", age: 54, hairColor: "red", description: "She has seen storms." };
  expect(headshotPrompt(person)).toBe(
    `${headshotSetting} Subject is female. Approximately 54 years old. red hair. She has seen storms.`,
  );
  expect(headshotPrompt({ hairColor: "red", hairStyle: "curly" })).toContain(" red curly hair.");
});
