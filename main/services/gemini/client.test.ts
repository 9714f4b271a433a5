import { expect, test } from "vitest";
import { createTestStudio } from "../../../test/fake-desktop.ts";
import { createGenAiClient, googleAiKey } from "./client.ts";

test("the first key that is set wins, and without one nothing is asked of anybody", async () => {
  const keys = { GEMINI_API_KEY: "", GOOGLE_AI_KEY: "second", GOOGLE_API_KEY: "third" };
  expect(googleAiKey(keys)).toBe("second");
  await expect(createGenAiClient(createTestStudio())).rejects.toThrow("No Google AI key is set.");
});
