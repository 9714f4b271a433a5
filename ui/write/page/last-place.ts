import type { Node } from "prosemirror-model";
import { Selection } from "prosemirror-state";
import { remembered } from "../../kit/remembered.ts";
import { useProjectStore } from "../../stores/project.ts";

/** Where the writer was last in the film's script. The page opens there again: after a look into another room, and on
 *  the next day. */

const kept = remembered("qvtr_last_place", "");

export function rememberPlace(pos: number): void {
  kept.write(pos + inFilm());
}

/** The end of the script, when it was another film's. */
export function lastPlace(doc: Node): Selection {
  const last = kept.read();
  if (!last.endsWith(inFilm())) return Selection.atEnd(doc);
  return Selection.near(doc.resolve(Math.min(Number.parseInt(last, 10), doc.content.size)));
}

function inFilm(): string {
  return ` in ${useProjectStore.getState().currentProject?.path}`;
}
