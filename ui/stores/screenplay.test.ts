import { Schema } from "prosemirror-model";
import { expect, test } from "vitest";
import { useScreenplayStore } from "./screenplay.ts";

const screenplay = () => useScreenplayStore.getState();
const schema = new Schema({ nodes: { doc: { content: "action*" }, action: { content: "text*" }, text: {} } });
const page = (text: string) => schema.node("doc", null, [schema.node("action", null, [schema.text(text)])]);

test("the script is kept as the editor has it and as it is stored", () => {
  screenplay().updateScreenplay(page("Rain."));
  expect(screenplay().screenplayJSON).toEqual({
    type: "doc",
    content: [{ type: "action", content: [{ type: "text", text: "Rain." }] }],
  });
  const before = screenplay();
  screenplay().updateScreenplay(page("Rain."));
  expect(screenplay()).toBe(before);
  screenplay().clearScreenplay();
  expect(screenplay()).toMatchObject({ screenplayDoc: null, screenplayJSON: null });
});

test("scenes are queued in the order they were chosen", () => {
  for (const scene of [4, 2, 4, 7, 4]) screenplay().toggleChainedScene(scene);
  expect(screenplay().chainedSceneNumbers).toEqual([2, 7, 4]);
  screenplay().clearChainedScenes();
  expect(screenplay().chainedSceneNumbers).toEqual([]);
});
