import { type EditorState, Plugin, type Transaction } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import { setBlocks } from "./element-commands.ts";

/** Action that turns out to be something else becomes it while it is typed. */

export function autoSceneHeadingPlugin(): Plugin {
  return typingRule((line) =>
    /^(?:INT\.|EXT\.|INT\/EXT\.|I\/E\.|INTERIOR|EXTERIOR)/i.test(line.trim()) ? "scene_heading" : null,
  );
}

export function autoCharacterPlugin(): Plugin {
  return typingRule((line) => (readsAsCue(line) ? "character" : null));
}

function readsAsCue(line: string): boolean {
  const { length } = line.trim();
  return (
    line === line.toUpperCase() &&
    length >= 4 &&
    length < 40 &&
    /\p{Lu}/u.test(line) &&
    !/[\d(]/.test(line) &&
    // On the way to a heading.
    !"INT/EXT.".startsWith(line.trim())
  );
}

type Rule = (line: string) => "scene_heading" | "character" | null;

/** Watches typed text only, and never keeps it from being typed. */
function typingRule(rule: Rule): Plugin {
  const apply = (view: EditorView, from: number, to: number, text: string) => {
    const change = retype(view.state, from, to, text, rule);
    if (change) view.dispatch(change);
  };
  return new Plugin({
    props: {
      handleTextInput(view, from, to, text) {
        // Redrawing the line now would double the letters of a dead key or an input method.
        if (!view.composing) apply(view, from, to, text);
        return false;
      },
      handleDOMEvents: {
        compositionend(view) {
          setTimeout(() => {
            const { from, empty } = view.state.selection;
            if (empty && !view.isDestroyed && !view.composing) apply(view, from, from, "");
          });
        },
      },
    },
  });
}

/** What the rule makes of the line once the text stands in it. */
export function retype(
  state: EditorState,
  from: number,
  to: number,
  text: string,
  rule: Rule,
): Transaction | null {
  const $from = state.doc.resolve(from);
  const $to = state.doc.resolve(to);
  if ($from.parent.type.name !== "action" || !$from.sameParent($to)) return null;
  const line = $from.parent.textContent;
  const type = rule(line.slice(0, $from.parentOffset) + text + line.slice($to.parentOffset));
  return type && setBlocks(state.tr, from, from, type);
}
