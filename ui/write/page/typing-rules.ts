import { type EditorState, Plugin } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import type { BlockType } from "../../../common/screenplay/document.ts";
import { readsAsHeading } from "../../../common/screenplay/headings.ts";
import { transitionPattern } from "../../../common/screenplay/import/fountain.ts";
import { isInCapitals } from "../../../common/screenplay/line-kinds.ts";
import { isWrittenOn } from "./asked-line.ts";
import { finishedType, isSettled, lacksPeriod } from "./finished-line.ts";
import { setBlocks } from "./line-type.ts";

/** Action that turns out to be something else becomes it while it is typed. */

export function autoSceneHeadingPlugin(): Plugin {
  return typingRule((line, before, type) => {
    // After action and speech Enter has taken the line for a cue. Whoever makes it one again means it.
    if (type === "character") {
      return readsAsHeading(line) && !readsAsHeading(before) ? "scene_heading" : null;
    }
    return beginsHeading(line) ? "scene_heading" : null;
  });
}

function beginsHeading(line: string): boolean {
  return readsAsHeading(line) || /^(?:INTERIOR|EXTERIOR)/i.test(line.trim());
}

export function autoCharacterPlugin(): Plugin {
  return typingRule((line, before, type, state) => {
    // Else every film that fades in would have a character of that name.
    if (transitionPattern.test(type === "character" ? line.toUpperCase() : line)) return "transition";
    // After action and speech Enter has taken the line for a cue.
    if (type === "character") return readsAsSentence(line) && !isSettled(state) ? "action" : null;
    // Whoever has made such a line action again means it: it stays that while it is gone on with.
    return readsAsCue(line) && !readsAsCue(before) ? "character" : null;
  });
}

/** After action and speech Enter has taken the line for a cue, and Enter again asked what it is. */
export function askedLineRule(): Plugin {
  return typingRule((line, _before, type, state) =>
    type === "character" && isWrittenOn(state, line) ? "action" : null,
  );
}

/** As soon as it can't be a name any more. Before, it may still be one: "Old man". */
function readsAsSentence(line: string): boolean {
  const isOver = line.length > 39 || /[^\s]\s$/.test(line);
  return isOver && !line.includes("(") && finishedType("character", line) === "action";
}

function readsAsCue(line: string): boolean {
  const { length } = line.trim();
  return (
    isInCapitals(line) &&
    length >= 4 &&
    length < 40 &&
    /\p{Lu}/u.test(line) &&
    !/[\d(]/.test(line) &&
    // On the way to a heading.
    !lacksPeriod(line) &&
    !["INT/EXT.", "EXT/INT."].some((start) => start.startsWith(line.trim()))
  );
}

/** What a line would be that somebody had typed by itself. */
export function typedType(line: string): BlockType {
  if (beginsHeading(line)) return "scene_heading";
  if (transitionPattern.test(line)) return "transition";
  return readsAsCue(line) ? "character" : "action";
}

/** What the line becomes, when it is action or a cue. */
type Rule = (
  line: string,
  before: string,
  type: "action" | "character",
  state: EditorState,
) => BlockType | null;

/** Watches typed text only. What the line becomes is one step to undo with the letter that decided it. */
function typingRule(rule: Rule): Plugin {
  let beforeComposition = "";
  const typeOf = ({ state }: EditorView, at: number, line: string, before: string) => {
    const current = state.doc.resolve(at).parent.type.name;
    return (current === "action" || current === "character") && rule(line, before, current, state);
  };
  return new Plugin({
    props: {
      handleTextInput(view, from, to, text, insert) {
        const $from = view.state.doc.resolve(from);
        const $to = view.state.doc.resolve(to);
        // Redrawing the line now would double the letters of a dead key or an input method.
        if (view.composing || !$from.sameParent($to)) return false;
        const before = $from.parent.textContent;
        const after = before.slice(0, $from.parentOffset) + text + before.slice($to.parentOffset);
        const type = typeOf(view, from, after, before);
        if (type) view.dispatch(setBlocks(insert(), from, from, type));
        return Boolean(type);
      },
      handleDOMEvents: {
        compositionstart(view) {
          beforeComposition = view.state.selection.$from.parent.textContent;
        },
        compositionend(view) {
          setTimeout(() => {
            if (view.isDestroyed || view.composing || !view.state.selection.empty) return;
            const { parent, pos } = view.state.selection.$from;
            const type = typeOf(view, pos, parent.textContent, beforeComposition);
            if (type) view.dispatch(setBlocks(view.state.tr, pos, pos, type));
          });
        },
      },
    },
  });
}
