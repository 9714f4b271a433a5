import { expect, it } from "vitest";
import { scriptBlocks } from "./blocks.ts";
import { emptyScreenplay } from "./elements.ts";
import { hasScriptText, isScreenplay, normalizeScreenplayJson } from "./stored-screenplay.ts";

const text = (words: string, ...marks: string[]) => ({
  type: "text",
  ...(marks.length > 0 && { marks: marks.map((type) => ({ type })) }),
  text: words,
});

it("puts a stored screenplay into the form in which the editor writes it", () => {
  const stored = {
    type: "doc",
    content: [
      { type: "scene-heading", content: [text("INT. BAR")] },
      null,
      {
        type: "note",
        attrs: { colour: "red" },
        content: [text("A "), text("bar", "italic", "bold"), text("")],
      },
      { type: "dialogue", content: [text("One, "), text("two.")] },
      { type: "action", content: [] },
    ],
  };
  const normal = normalizeScreenplayJson(stored);
  expect(normal).toEqual({
    type: "doc",
    content: [
      { type: "scene_heading", attrs: { sceneNumber: null }, content: [text("INT. BAR")] },
      { type: "action", content: [text("A "), text("bar", "bold", "italic")] },
      { type: "dialogue", content: [text("One, two.")] },
      { type: "action" },
    ],
  });
  expect(isScreenplay(normal)).toBe(true);
  expect(JSON.stringify(normalizeScreenplayJson(normal))).toBe(JSON.stringify(normal));
  expect(scriptBlocks(stored)).toEqual(scriptBlocks(normal));
});

it("keeps what it can't put right, and says so", () => {
  const struck = { type: "doc", content: [{ type: "action", content: [text("Keep me", "strike")] }] };
  const nested = {
    type: "doc",
    content: [{ type: "action", content: [{ type: "action", content: [text("In")] }] }],
  };
  for (const stored of [struck, nested]) {
    const normal = normalizeScreenplayJson(stored);
    expect(normal).toEqual(stored);
    expect(isScreenplay(normal)).toBe(false);
    expect(hasScriptText(normal)).toBe(true);
  }
  for (const stored of [null, "text", [], { type: "paragraph" }, { type: "doc", content: "words" }]) {
    expect(isScreenplay(normalizeScreenplayJson(stored))).toBe(false);
    expect(hasScriptText(stored)).toBe(false);
  }
  expect(normalizeScreenplayJson({ type: "doc" })).toEqual(emptyScreenplay);
  expect(hasScriptText({ type: "doc", content: [{ type: "action", content: [text(" \n")] }] })).toBe(false);
});
