import { isHistoryTransaction } from "prosemirror-history";
import type { Node } from "prosemirror-model";
import { Plugin } from "prosemirror-state";
import { Mapping } from "prosemirror-transform";
import { screenplaySchema } from "./schema.ts";

/** When a heading and lines below it go in one edit, the editor leaves an empty line of the heading's kind behind. The
 *  scene went with its words, to be put elsewhere, and its number must be free for it. A heading that is only emptied is
 *  the same scene still, about to be named anew. */
export function leftHeadingsPlugin(): Plugin {
  return new Plugin({
    appendTransaction(transactions, _before, { tr, doc }) {
      const edits = transactions.filter((transaction) => transaction.docChanged);
      if (edits.some(isHistoryTransaction)) return null;
      const maps = edits.flatMap((edit) => edit.mapping.maps);
      const docs = edits.flatMap((edit) => edit.docs);
      for (const [step, map] of maps.entries()) {
        map.forEach((from, to) => {
          const heading = headingTaken(docs[step]!, from, to);
          if (!heading) return;
          const place = new Mapping(maps.slice(step + 1)).map(heading.pos);
          const left = doc.nodeAt(place);
          if (left?.attrs.scene !== heading.scene) return;
          // Whoever goes on writing in the empty line means no scene by it, unless the words say so.
          if (left!.content.size === 0) tr.setNodeMarkup(place, screenplaySchema.nodes.action);
          else tr.setNodeAttribute(place, "scene", null);
        });
      }
      return tr.docChanged ? tr : null;
    },
  });
}

/** The heading from whose first letter to the end of a line below everything went. */
function headingTaken(doc: Node, from: number, to: number): { pos: number; scene: number } | null {
  const [$from, $to] = [doc.resolve(from), doc.resolve(to)];
  const { scene } = $from.parent.attrs;
  if (!scene || $from.parentOffset > 0 || $to.pos <= $from.end()) return null;
  return $to.parentOffset === $to.parent.content.size ? { pos: $from.before(), scene } : null;
}
