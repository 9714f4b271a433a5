import { Selection } from "prosemirror-state";
import { listSceneHeadings } from "../../../common/screenplay/headings.ts";
import { pageBreaks } from "../../../common/screenplay/pages.ts";
import { usePageStatus } from "./page-status.ts";
import { pageBlocks } from "./schema.ts";
import { showCursor } from "./script-page.ts";

/** Beyond the last page or scene it goes to the last. */
export function goToPage(page: number): void {
  const breaks = [0, ...pageBreaks(blocks())];
  goTo(breaks[Math.min(page, breaks.length) - 1]);
}

export function goToScene(scene: number): void {
  const headings = listSceneHeadings(blocks());
  goTo((headings[scene - 1] ?? headings.at(-1))?.pos);
}

/** Where a click on the page would put the cursor. */
export function goToPoint({ clientX, clientY }: { clientX: number; clientY: number }): void {
  const { view } = usePageStatus.getState();
  const found = view?.posAtCoords({ left: clientX, top: clientY });
  if (!view || !found) return;
  view.dispatch(view.state.tr.setSelection(Selection.near(view.state.doc.resolve(found.pos))));
  view.focus();
}

function blocks() {
  const { view } = usePageStatus.getState();
  return view ? pageBlocks(view.state.doc) : [];
}

function goTo(pos: number | undefined): void {
  const { view } = usePageStatus.getState();
  if (!view || pos === undefined) return;
  const { doc, tr } = view.state;
  view.dispatch(tr.setSelection(Selection.near(doc.resolve(pos + 1))));
  view.focus();
  showCursor(view);
}
