import type { StreamChunkEvent } from "../../../bridge/contracts/assistant.ts";
import { messageOf } from "../../../common/result.ts";
import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { parseFountain } from "../../../common/screenplay/import/fountain.ts";
import {
  alikeFrom,
  diffScriptLines,
  type LineChange,
  lineSimilarity,
} from "../../../common/screenplay/line-diff.ts";
import { classifyScriptLines, normalizeCueSpacing } from "../../../common/screenplay/line-kinds.ts";
import { exportScriptText } from "../../../common/screenplay/script-text.ts";
import { withoutRemarks } from "../../../common/written-answer.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { asRevisionOfFilm } from "../../film/breakdown.ts";
import { ask } from "../../kit/ask.tsx";
import { appBridge } from "../../stores/app-bridge.ts";
import { createStore } from "../../stores/create-store.ts";
import { projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { applyAiMarks } from "../page/ai-marks.ts";
import { usePageStatus } from "../page/page-status.ts";
import { replaceScreenplay } from "../page/replace-script.ts";
import { pageBlocks } from "../page/schema.ts";

/** Kestrane Mode: the whole script is written anew so that a video model can film it. It is shown as it comes, then
 *  beside the old one, and nothing changes on the page until the writer keeps it. A look into another room doesn't end
 *  it; another film does. */
export interface KestraneReview {
  state: "idle" | "loading" | "streaming" | "done" | "replaced";
  /** The script as it was when the run began. */
  baseText: string;
  shownText: string;
  diff: LineChange[] | null;
  /** How many of the script's scenes the rewrite has, when some of it is missing. */
  cutOff: { scenes: number; of: number } | null;
}

const idle: KestraneReview = { state: "idle", baseText: "", shownText: "", diff: null, cutOff: null };
export const useKestraneReview = createStore<KestraneReview>(() => idle);

const revealMs = 16;
const lettersAtOnce = 4;
const paneAfterMs = 1800;

/** What runs at the moment: whatever belongs to an earlier run finds another one here, and stays silent. */
let run: {
  film: string | null;
  pending: string;
  isFinished: boolean;
  isStopped: boolean;
  isWhole: boolean;
} | null = null;
let paneTimer: ReturnType<typeof setTimeout> | undefined;
let revealTimer: ReturnType<typeof setInterval> | undefined;
let stopHearing = () => {};

export async function triggerKestrane(): Promise<void> {
  const { state } = useKestraneReview.getState();
  if (state === "loading" || state === "streaming") return;
  const scriptText = currentScript();
  if (scriptText.trim() === "") return;
  endReview();
  const mine = { film: projectToken(), pending: "", isFinished: false, isStopped: false, isWhole: true };
  run = mine;
  useKestraneReview.setState({ ...idle, state: "loading", baseText: scriptText });
  paneTimer = setTimeout(() => useKestraneReview.setState({ state: "streaming" }), paneAfterMs);
  stopHearing = onStudioEvent("screenplay:optimize-chunk", (chunk) => run === mine && hear(chunk));
  try {
    await bridge()!.screenplayOptimizeStream({ scriptText });
  } catch (error) {
    console.error("[Kestrane Mode] failed:", messageOf(error));
    if (run === mine) endReview();
  }
}

function hear({ text, error, done, aborted, truncated }: StreamChunkEvent): void {
  if (!run) return;
  if (error) {
    console.error("[Kestrane Mode] stream error:", error);
    endReview();
    usePageStatus.setState({ notice: `The script could not be rewritten: ${error}` });
    return;
  }
  run.pending += text ?? "";
  if (aborted || truncated) run.isWhole = false;
  if (done) {
    clearTimeout(paneTimer);
    run.isFinished = true;
  }
  revealTimer ??= setInterval(reveal, revealMs);
}

function reveal(): void {
  if (!run) return;
  const { shownText } = useKestraneReview.getState();
  if (run.pending) {
    // Whoever stops it has seen enough of the writing.
    const letters = run.isStopped ? run.pending.length : lettersAtOnce;
    useKestraneReview.setState({ shownText: shownText + run.pending.slice(0, letters) });
    run.pending = run.pending.slice(letters);
  } else if (run.isFinished) {
    const { baseText } = useKestraneReview.getState();
    const text = normalizeCueSpacing(withoutRemarks(shownText));
    const [scenes, of] = [scenesIn(text), scenesIn(baseText)];
    endRun();
    useKestraneReview.setState({
      state: "done",
      shownText: text,
      diff: diffScriptLines(baseText.split("\n"), text.split("\n")),
      cutOff: run.isWhole && scenes >= of ? null : { scenes, of },
    });
    appBridge.onKestraneDone?.();
  }
}

export function stopRewrite(): void {
  if (run) run.isStopped = true;
  void bridge()?.screenplayOptimizeAbort();
}

/** Back to the page as it is; what was written is thrown away. */
export function endReview(): void {
  endRun();
  run = null;
  useKestraneReview.setState(idle);
}

function endRun(): void {
  clearTimeout(paneTimer);
  clearInterval(revealTimer);
  revealTimer = undefined;
  stopHearing();
  stopHearing = () => {};
}

useProjectStore.subscribe(({ currentProject }, before) => {
  if (run && currentProject?.id !== before.currentProject?.id && run.film !== currentProject?.id) {
    if (!run.isFinished) stopRewrite();
    endReview();
  }
});

/** Puts the rewrite in the place of the script, once the writer has said so. */
export async function keepRewrite(): Promise<void> {
  const mine = run;
  const { shownText, baseText, cutOff } = useKestraneReview.getState();
  if (!mine || shownText.trim() === "") return;
  const answer = await ask({
    type: "warning",
    message: "Replace Script?",
    detail: [
      cutOff &&
        `The rewrite isn't whole: it has ${cutOff.scenes} of ${cutOff.of} scenes. The others would be gone.`,
      "This will replace your current screenplay with the Kestrane Mode optimized version. This cannot be undone.",
    ]
      .filter(Boolean)
      .join("\n\n"),
    buttons: ["Replace Script", "Cancel"],
    defaultId: 1,
    cancelId: 1,
  });
  if (answer !== 0 || run !== mine) return;

  const marked = newLines(baseText, shownText);
  // Saved first: the page reads the marks again when it is filled.
  await bridge()?.screenplaySaveMarks({ markedTexts: [...marked] });
  if (run !== mine) return;
  const rewrite = elementsToDocument(parseFountain(withoutRemarks(shownText)));
  await replaceScreenplay(asRevisionOfFilm(rewrite, "rewrite"));
  applyAiMarks(marked);
  if (run === mine) useKestraneReview.setState({ state: "replaced" });
}

function newLines(before: string, after: string): Set<string> {
  const linesOf = (text: string) =>
    text
      .split("\n")
      .map((line) => line.trim())
      .filter(Boolean);
  const known = linesOf(before).map((line) => line.toLowerCase());
  const knownLines = new Set(known);
  return new Set(
    linesOf(after).filter(
      (line) =>
        !knownLines.has(line.toLowerCase()) && !known.some((old) => lineSimilarity(line, old) >= alikeFrom),
    ),
  );
}

/** The page's words, as the service gets them. */
export function currentScript(): string {
  const { view, plainText } = usePageStatus.getState();
  return view && plainText === null ? exportScriptText(pageBlocks(view.state.doc)) : "";
}

function scenesIn(text: string): number {
  return classifyScriptLines(text).filter((kind) => kind === "scene_heading").length;
}
