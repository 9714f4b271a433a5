import { memo, useEffect, useMemo, useRef } from "react";
import { classifyScriptLines, type LineKind } from "../../../common/screenplay/line-kinds.ts";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { clearAiMarks } from "../page/ai-marks.ts";
import styles from "./kestrane.module.css";
import {
  currentScript,
  endReview,
  keepRewrite,
  stopRewrite,
  triggerKestrane,
  useKestraneReview,
} from "./review.ts";

const titles = {
  streaming: "Kestrane Mode — Writing…",
  done: "Kestrane Mode — Review Changes",
  replaced: "Kestrane Mode — Applied ✓",
};

/** Below the script: its rewrite, as it is written, then with what is new in it. */
export function KestranePane() {
  const { state, baseText, cutOff } = useKestraneReview();
  // The page tells of its changes through the store.
  useScreenplayStore((store) => store.screenplayDoc);
  if (state === "idle" || state === "loading") return null;
  const hasChanged = state === "done" && baseText !== "" && currentScript() !== baseText;
  return (
    <section className={styles.pane} aria-label="Kestrane Mode">
      <header>
        <b>{titles[state]}</b>
        {state === "replaced" && <Badge colour="#8b5cf6">Purple lines = AI edits in your script</Badge>}
        {cutOff && state === "done" && (
          <Badge colour="#f87171">
            Not whole: {cutOff.scenes} of {cutOff.of} scenes
          </Badge>
        )}
        {hasChanged && <Badge colour="#eab308">⚠ Script changed since optimization ran</Badge>}
        <span />
        {state === "streaming" && (
          <Button size="small" onClick={stopRewrite}>
            Stop
          </Button>
        )}
        {state === "done" && (
          <>
            <Button size="small" tone="gold" onClick={() => void keepRewrite()}>
              Keep
            </Button>
            <Button size="small" onClick={() => void triggerKestrane()}>
              Try Again
            </Button>
            <Button size="small" onClick={endReview}>
              Cancel
            </Button>
          </>
        )}
        {state === "replaced" && (
          <>
            <Button size="small" onClick={clearAiMarks}>
              Clear marks
            </Button>
            <Button size="small" onClick={endReview}>
              Close
            </Button>
          </>
        )}
      </header>
      <div className={styles.desk}>
        <div className={styles.sheet}>{state === "streaming" ? <Writing /> : <Changes />}</div>
      </div>
    </section>
  );
}

function Writing() {
  const text = useKestraneReview((review) => review.shownText);
  const end = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end moves with the text.
  useEffect(() => void end.current?.scrollIntoView({ block: "nearest" }), [text]);
  const lines = text.split("\n");
  const kinds = classifyScriptLines(text);
  return (
    <>
      {lines.map((line, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines only come at the end.
        <Line key={i} kind={kinds[i]} line={line} />
      ))}
      <i ref={end} className={styles.caret} />
    </>
  );
}

function Changes() {
  const diff = useKestraneReview((review) => review.diff);
  const shown = useMemo(() => (diff ?? []).filter(({ kind }) => kind !== "delete"), [diff]);
  const kinds = useMemo(() => classifyScriptLines(shown.map(({ line }) => line).join("\n")), [shown]);
  return shown.map(({ kind, line }, i) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the list is never changed.
    <Line key={i} kind={kinds[i]} line={line} isNew={kind === "insert" && line.trim() !== ""} />
  ));
}

const Line = memo(function Line({
  kind = "action",
  line,
  isNew = false,
}: {
  kind?: LineKind;
  line: string;
  isNew?: boolean;
}) {
  return (
    <p data-kind={kind} data-new={isNew ? "" : undefined}>
      {line || "\u00a0"}
    </p>
  );
});
