import { expect, test } from "vitest";
import { wholeWordsOf } from "./cut-text.ts";

test("a description that is too long ends with a whole word, and with no half of an emoji", () => {
  expect(wholeWordsOf("A wet quay", 10)).toBe("A wet quay");
  expect(wholeWordsOf("A wet quay", 9)).toBe("A wet");
  expect(wholeWordsOf("🌧🌧", 3)).toBe("🌧");
});
