import { type EditorState, Plugin } from "prosemirror-state";
import { cueName } from "../../../common/screenplay/names.ts";
import { pageBlocks } from "./schema.ts";

/** Reports the names in the script after each change, without the line that is being typed. */

export function characterCollectorPlugin(report: (names: string[]) => void): Plugin {
  return collector(report, (state) => finishedLines(state, "character").map(cueName).filter(Boolean));
}

export function shotCollectorPlugin(report: (names: string[]) => void): Plugin {
  return collector(report, (state) =>
    finishedLines(state, "shot")
      .map((text) => text.trim().toUpperCase())
      .filter((name) => name.length > 1),
  );
}

function collector(report: (names: string[]) => void, collect: (state: EditorState) => string[]): Plugin {
  return new Plugin({
    view: () => ({
      update(view, before) {
        if (before.doc !== view.state.doc) report([...new Set(collect(view.state))]);
      },
    }),
  });
}

function finishedLines(state: EditorState, type: "character" | "shot"): string[] {
  const cursor = state.selection.head;
  return pageBlocks(state.doc)
    .filter((block) => block.type === type)
    .filter(({ pos, text }) => cursor < pos || cursor > pos + text.length + 2)
    .map((block) => block.text);
}
