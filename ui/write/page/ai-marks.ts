import { bridge } from "../../bridge.ts";
import { usePageStatus } from "./page-status.ts";
import { pageBlocks } from "./schema.ts";

/** Lines written by AI are marked until the writer changes them. They are known by their words. */

export function applyAiMarks(texts: ReadonlySet<string>): void {
  if (texts.size === 0 || !usePageStatus.getState().view) return;
  usePageStatus.setState({ aiTexts: texts });
  usePageStatus.setState({ hasAiMarks: aiLines().size > 0 });
  redraw();
}

export function resetAiMarks(): void {
  if (usePageStatus.getState().aiTexts.size === 0) return;
  usePageStatus.setState({ aiTexts: new Set(), hasAiMarks: false });
  redraw();
}

export function clearAiMarks(): void {
  resetAiMarks();
  void bridge()?.screenplaySaveMarks({ markedTexts: [] });
}

/** Where the marked lines begin on the page as it is now. */
export function aiLines(): ReadonlySet<number> {
  const { view, aiTexts } = usePageStatus.getState();
  if (!view || aiTexts.size === 0) return aiTexts as ReadonlySet<never>;
  const marked = pageBlocks(view.state.doc).filter((block) => aiTexts.has(block.text.trim()));
  return new Set(marked.map((block) => block.pos));
}

function redraw(): void {
  const view = usePageStatus.getState().view;
  view?.dispatch(view.state.tr.setMeta("updateAIDecorations", true));
}
