import type { Node } from "prosemirror-model";
import { Plugin } from "prosemirror-state";
import { Decoration, DecorationSet } from "prosemirror-view";
import { listSceneHeadings } from "../../common/screenplay/headings.ts";
import { pageBlocks } from "./schema.ts";

/** Tells the page the number of each scene. */
export function sceneNumberDecorationsPlugin(): Plugin {
  return documentDecorations((doc) =>
    listSceneHeadings(pageBlocks(doc)).map(({ number, text, pos }) =>
      Decoration.node(pos, pos + text.length + 2, {
        class: "scene-numbered",
        "data-scene-number": String(number),
      }),
    ),
  );
}

/** Decorations that depend on the document alone, made again when it changes. */
export function documentDecorations(describe: (doc: Node) => Decoration[]): Plugin {
  const plugin: Plugin<DecorationSet> = new Plugin({
    state: {
      init: (_, state) => DecorationSet.create(state.doc, describe(state.doc)),
      apply: ({ docChanged, doc }, drawn) => (docChanged ? DecorationSet.create(doc, describe(doc)) : drawn),
    },
    props: { decorations: (state) => plugin.getState(state) },
  });
  return plugin;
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
