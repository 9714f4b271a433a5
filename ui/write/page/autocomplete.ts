import type { Node } from "prosemirror-model";
import { type EditorState, Plugin, PluginKey, TextSelection } from "prosemirror-state";
import { Decoration, DecorationSet } from "prosemirror-view";
import { sceneHeadingPattern } from "../../../common/screenplay/headings.ts";
import { cueName } from "../../../common/screenplay/names.ts";
import { screenplaySchema } from "./schema.ts";

export interface AutocompleteState {
  active: boolean;
  suggestion?: string;
  /** How much of the suggestion stands in the line already. */
  typed: string;
  from: number;
  to: number;
}

const inactive: AutocompleteState = { active: false, typed: "", from: 0, to: 0 };

export const autocompleteKey = new PluginKey<AutocompleteState>("autocomplete");

/** Completes names of characters, places and shots in grey after the cursor; the right arrow takes them. */
export function autocompletePlugin(
  characterNames: () => string[],
  locationNames: () => string[],
  shotNames: () => string[],
): Plugin {
  const suggest = (state: EditorState): AutocompleteState => {
    const { $from } = state.selection;
    const line = $from.parent.textContent.trimStart();
    const found = { active: true, from: $from.start(), to: $from.end() };
    switch ($from.parent.type.name) {
      case "character": {
        const suggestion =
          (line === "" && alternateSpeaker(state.doc, $from.pos)) || firstPrefixMatch(line, characterNames());
        return suggestion ? { ...found, suggestion, typed: line } : inactive;
      }
      case "scene_heading": {
        if (!sceneHeadingPattern.test(line)) return inactive;
        const place = line.replace(sceneHeadingPattern, "").trimStart();
        const suggestion = place.length >= 2 && firstPrefixMatch(place, locationNames());
        return suggestion ? { ...found, suggestion, typed: place } : inactive;
      }
      case "shot": {
        const suggestion = firstPrefixMatch(line, shotNames());
        return suggestion ? { ...found, suggestion, typed: line } : inactive;
      }
      default:
        return inactive;
    }
  };

  return new Plugin<AutocompleteState>({
    key: autocompleteKey,
    state: {
      init: (_, state) => suggest(state),
      apply: (_transaction, _before, _old, state) => suggest(state),
    },
    props: {
      decorations(state) {
        const rest = ghostText(state);
        if (!rest) return null;
        const ghost = () => {
          const span = document.createElement("span");
          span.className = "autocomplete-suggestion";
          span.textContent = rest;
          return span;
        };
        return DecorationSet.create(state.doc, [
          Decoration.widget(state.selection.from, ghost, { side: 1, key: `ghost ${rest}` }),
        ]);
      },
      handleKeyDown(view, event) {
        const { state } = view;
        const { active, suggestion, from, to } = autocompleteKey.getState(state)!;
        const isHeading = state.selection.$from.parent.type === screenplaySchema.nodes.scene_heading;
        const isPlain = !event.shiftKey && !event.ctrlKey && !event.altKey && !event.metaKey;
        if (event.key !== "ArrowRight" || !isPlain || !active || !suggestion || isHeading || !isAtEnd(state))
          return false;
        const tr = state.tr.replaceWith(from, to, screenplaySchema.text(suggestion));
        view.dispatch(
          tr.setSelection(TextSelection.create(tr.doc, from + suggestion.length)).scrollIntoView(),
        );
        return true;
      },
    },
  });
}

/** What is shown after the cursor: the part of the suggestion that is still to be typed. */
export function ghostText(state: EditorState): string {
  const { active, suggestion, typed } = autocompleteKey.getState(state)!;
  return active && suggestion && isAtEnd(state) ? suggestion.slice(typed.length) : "";
}

function isAtEnd(state: EditorState): boolean {
  const { $from, empty } = state.selection;
  return empty && $from.parentOffset === $from.parent.content.size;
}

function firstPrefixMatch(typed: string, candidates: string[]): string | undefined {
  const start = typed.toUpperCase();
  if (start === "") return undefined;
  return candidates.find((candidate) => {
    const name = candidate.toUpperCase();
    return name.startsWith(start) && name !== start;
  });
}

/** When two people talk, the one who spoke before the last. */
function alternateSpeaker(doc: Node, pos: number): string | undefined {
  const cues: string[] = [];
  doc.forEach((node, offset) => {
    if (offset < pos && node.type === screenplaySchema.nodes.character) cues.push(cueName(node.textContent));
  });
  const [other, last] = cues.filter(Boolean).slice(-2);
  return last !== undefined && other!.toUpperCase() !== last.toUpperCase() ? other : undefined;
}
