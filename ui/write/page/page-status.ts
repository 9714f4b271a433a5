import type { EditorState } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { nodeTypeToElementType } from "../../../common/screenplay/element-types.ts";
import { estimatePageCount, pageBreaks } from "../../../common/screenplay/pages.ts";
import { createStore } from "../../stores/create-store.ts";
import { askedRow } from "./asked-line.ts";
import { pageBlocks, pageHeadings } from "./schema.ts";

/** How it stands with the script page while the Write tab is shown. It begins anew with each visit. */
export interface PageStatus {
  view: EditorView | null;
  /** The words of a stored script that can't be shown as one. They can be read and copied; the store keeps the
   *  script as it is, and nothing is derived from it. */
  plainText: string | null;

  /** As of the last pause in typing. */
  totalPages: number;
  pageBreaks: number[];

  elementType: ElementType;
  isAtEndOfBlock: boolean;
  currentScene: number | null;
  currentPage: number;

  /** Percent. */
  zoom: number;
  appearance: Appearance;
  /** The highlighted row of the menu that asks what an empty line is to be. */
  elementRow: number | null;
  dialog: "import" | "write it for me" | null;
  /** Where the scene goes on that is asked for in the dialog; null for a fresh one. */
  continueAt: number | null;
  notice: string | null;
  /** When the film was last saved from here, as long as the page says so. */
  savedAt: number | null;

  /** Lines are being typed out by the studio: the page can't be written on. */
  isTypingOut: boolean;
  /** A script is streaming onto the page. */
  isLiveWriting: boolean;
  /** The lines that were written by AI, and whether the page holds any of them. */
  aiTexts: ReadonlySet<string>;
  hasAiMarks: boolean;
}

export type Appearance = "day" | "night" | "midnight";

const atFirst: PageStatus = {
  view: null,
  plainText: null,
  totalPages: 1,
  pageBreaks: [],
  elementType: "action",
  isAtEndOfBlock: true,
  currentScene: null,
  currentPage: 1,
  zoom: 100,
  appearance: "day",
  elementRow: null,
  dialog: null,
  continueAt: null,
  notice: null,
  savedAt: null,
  isTypingOut: false,
  isLiveWriting: false,
  aiTexts: new Set(),
  hasAiMarks: false,
};

export const usePageStatus = createStore<PageStatus>(() => atFirst);

export function beginPageStatus(view: EditorView): void {
  usePageStatus.setState({ ...atFirst, view });
}

export function endPageStatus(): void {
  usePageStatus.setState(atFirst);
}

/** Counts the pages that the script fills. */
export function countScript(state: EditorState): void {
  const blocks = pageBlocks(state.doc);
  usePageStatus.setState({
    totalPages: estimatePageCount(blocks),
    pageBreaks: pageBreaks(blocks),
  });
  followCursor(state);
}

export function followCursor(state: EditorState): void {
  const { $head } = state.selection;
  const { pageBreaks } = usePageStatus.getState();
  usePageStatus.setState({
    elementType: nodeTypeToElementType($head.parent.type.name),
    isAtEndOfBlock: $head.parentOffset === $head.parent.content.size,
    currentScene: pageHeadings(state.doc).filter(({ pos }) => pos <= $head.pos).length || null,
    elementRow: askedRow(state),
    currentPage: pageBreaks.filter((pos) => pos <= $head.pos).length + 1,
  });
}

/** By 10 percent, from 50 to 200. */
export function zoomBy(step: 10 | -10): void {
  usePageStatus.setState(({ zoom }) => ({ zoom: Math.min(200, Math.max(50, zoom + step)) }));
}
