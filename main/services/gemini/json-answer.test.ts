import { expect, test } from "vitest";
import { jsonIn } from "./json-answer.ts";

test("valid JSON stays as it is, also a list of several records", () => {
  const lines = [{ text: "Go,\n\t[ANNA] }, ]" }, { text: '"Stay."' }];
  expect(jsonIn(JSON.stringify(lines))).toEqual(lines);
  expect(jsonIn(`Here is the scene for [ANNA]:\n${JSON.stringify(lines)}\nI kept each [SHOT].`)).toEqual(
    lines,
  );
});

test.each([
  ["a comma behind the last field", '{"a": ["Go.",], }', { a: ["Go."] }],
  ["a line break in a text", '{"a": "Go.\nNow, }"}', { a: "Go.\nNow, }" }],
  [
    "quotes in a text",
    '{"a": "[ANNA]: "Go." [BOB]: "Now"", "b": 1}',
    { a: '[ANNA]: "Go." [BOB]: "Now"', b: 1 },
  ],
  [
    "a stroke that JSON doesn't know",
    String.raw`{"a": "Don\'t", "b": "\"\u00e9\"",}`,
    { a: "Don't", b: '"é"' },
  ],
  ["the quotes of a printed page", "{“a”: “Go.”}", { a: "Go." }],
])("%s is mended", (_, answer, expected) => {
  expect(jsonIn(answer)).toEqual(expected);
});

test("what was cut off or is no JSON is none", () => {
  for (const answer of [
    '{"a": [{"b": "Go."}',
    '{"a": "[ANNA]',
    "I can't help with that.",
    '"Go."',
    "null",
    "",
  ]) {
    expect(jsonIn(answer)).toBeUndefined();
  }
});
