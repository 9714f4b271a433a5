import { useEffect, useEffectEvent, useRef } from "react";
import type { SceneElement } from "../../../common/direct/scene-elements.ts";
import { withoutBrackets } from "../../../common/screenplay/script-text.ts";
import { Icon } from "../../kit/icon.tsx";
import { Signs } from "../../kit/signs.tsx";
import { markedOn } from "./marked-passage.ts";
import styles from "./pickup.module.css";

/** The scene's page, on which a passage is marked with the pointer. */
export function ScriptPassage({
  lines,
  passage,
  tooShort,
  onMark,
}: {
  lines: readonly SceneElement[];
  passage: readonly SceneElement[];
  /** The length of the shot, when more is said in the passage than it has time for. */
  tooShort?: number;
  onMark: (passage: SceneElement[]) => void;
}) {
  const page = useRef<HTMLDivElement>(null);
  const mark = useEffectEvent(({ target }: Event) => {
    if (!page.current) return;
    const marked = markedOn(page.current, lines);
    // A press beside the page takes nothing back.
    if (marked.length > 0 || page.current.contains(target as Node)) onMark(marked);
  });
  useEffect(() => {
    // A press into what is marked ends that only afterwards.
    const hear = (event: Event) => setTimeout(() => mark(event));
    // The pointer may be let go beside the page, and Shift with an arrow key marks more or less.
    window.addEventListener("mouseup", hear);
    window.addEventListener("keyup", hear);
    return () => {
      window.removeEventListener("mouseup", hear);
      window.removeEventListener("keyup", hear);
    };
  }, []);
  const words = passage.map(shown).join(" ");
  return (
    <div className={styles.passage}>
      <small>
        Highlight any portion of the scene below. The full pipeline runs on your selection — Gemini, character
        context, production look, everything.
      </small>
      <div ref={page} className={styles.page}>
        {lines.length === 0 && "No script content for this scene."}
        {lines.map((line, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity but their place.
          <p key={place} data-type={line.type} data-marked={passage.includes(line) ? "" : undefined}>
            {shown(line)}
          </p>
        ))}
      </div>
      {words ? (
        <p className={styles.selected}>
          <Icon name="check" size={14} /> "{words.slice(0, 80)}
          {words.length > 80 && "…"}" selected
        </p>
      ) : (
        <small>Select text above to define what to film.</small>
      )}
      {tooShort && (
        <p className={styles.warning}>
          <Signs>⚠</Signs> More is said here than fits into {tooShort} seconds. Film it in two shots, or
          choose a longer one.
        </p>
      )}
    </div>
  );
}

function shown({ type, text }: SceneElement): string {
  return type === "parenthetical" ? `(${withoutBrackets(text)})` : text;
}
