import type { Node } from "prosemirror-model";
import { Plugin, PluginKey, type Transaction } from "prosemirror-state";
import { Decoration, DecorationSet } from "prosemirror-view";
import type { SceneHeading } from "../../../common/screenplay/headings.ts";
import { pageHeadings } from "./schema.ts";

/** Tells the page the number of each scene: it counts the headings that stand there. */
export function sceneNumberDecorationsPlugin(): Plugin {
  return headingDecorations((headings) =>
    headings.map(({ text, pos }, index) =>
      Decoration.node(pos, pos + text.length + 2, {
        class: "scene-numbered",
        "data-scene-number": String(index + 1),
      }),
    ),
  );
}

/** Decorations of the scene headings. They are made anew when a heading changes, and only move along with any other
 *  edit. */
export function headingDecorations(
  describe: (headings: SceneHeading[]) => Decoration[],
  key = new PluginKey<DecorationSet>(),
): Plugin<DecorationSet> {
  const draw = (doc: Node) => inHeadingsOnly(DecorationSet.create(doc, describe(pageHeadings(doc))));
  return new Plugin({
    key,
    state: {
      init: (_, { doc }) => draw(doc),
      apply(transaction, drawn) {
        if (!transaction.docChanged) return drawn;
        return keepsHeadings(transaction)
          ? inHeadingsOnly(drawn.map(transaction.mapping, transaction.doc))
          : draw(transaction.doc);
      },
    },
    props: { decorations: (state) => key.getState(state) },
  });
}

/** After each letter the framework looks through all of them for every line of the script. */
function inHeadingsOnly(drawn: DecorationSet): DecorationSet {
  drawn.forChild = (offset, node) =>
    node.type.name === "scene_heading"
      ? DecorationSet.prototype.forChild.call(drawn, offset, node)
      : DecorationSet.empty;
  return drawn;
}

/** Whether every heading has the same words still, and the edit has moved the places before and behind them along. */
function keepsHeadings({ before, doc, mapping }: Transaction): boolean {
  const headings = pageHeadings(doc);
  const old = pageHeadings(before);
  const isMoved = (from: number, to: number) => {
    const { pos, deleted } = mapping.mapResult(from);
    return pos === to && !deleted;
  };
  return (
    headings.length === old.length &&
    headings.every(({ text, pos }, index) => {
      const last = old[index]!;
      const end = text.length + 1;
      return text === last.text && isMoved(last.pos, pos) && isMoved(last.pos + end, pos + end);
    })
  );
}

/** Lights up the lines that begin at these places: those written by AI. */
export function aiGeneratedDecorationsPlugin(positions: () => ReadonlySet<number>): Plugin {
  return highlight(positions, "pm-ai-generated", () => true);
}

/** Lights up the headings that begin at these places: the scenes queued to render. */
export function chainedSceneDecorationsPlugin(positions: () => ReadonlySet<number>): Plugin {
  return highlight(positions, "scene-chained", (node) => node.type.name === "scene_heading");
}

/** The owner of the places dispatches an empty transaction after changing them. */
function highlight(
  positions: () => ReadonlySet<number>,
  className: string,
  fits: (node: Node) => boolean,
): Plugin {
  return new Plugin({
    props: {
      decorations(state) {
        const lit = positions();
        if (lit.size === 0) return null;
        const decorations: Decoration[] = [];
        state.doc.forEach((node, pos) => {
          if (lit.has(pos) && fits(node))
            decorations.push(Decoration.node(pos, pos + node.nodeSize, { class: className }));
        });
        return DecorationSet.create(state.doc, decorations);
      },
    },
  });
}
