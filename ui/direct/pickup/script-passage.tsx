import type { SceneElement } from "../../../common/direct/scene-elements.ts";
import { Icon } from "../../kit/icon.tsx";
import styles from "./pickup.module.css";

/** The scene's page, on which a passage is marked with the pointer. */
export function ScriptPassage({
  lines,
  selected,
  onSelect,
}: {
  lines: readonly SceneElement[];
  selected: string;
  onSelect: (text: string) => void;
}) {
  return (
    <div className={styles.passage}>
      <small>
        Highlight any portion of the scene below. The full pipeline runs on your selection — Gemini, character
        context, production look, everything.
      </small>
      <div className={styles.page} onMouseUp={() => onSelect(getSelection()?.toString().trim() ?? "")}>
        {lines.length === 0 && "No script content for this scene."}
        {lines.map(({ type, text }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity but their place.
          <p key={place} data-type={type}>
            {type === "parenthetical" ? `(${text.replace(/^\(|\)$/g, "")})` : text}
          </p>
        ))}
      </div>
      {selected ? (
        <p className={styles.selected}>
          <Icon name="check" size={14} /> "{selected.slice(0, 80)}
          {selected.length > 80 && "…"}" selected
        </p>
      ) : (
        <small>Select text above to define what to film.</small>
      )}
    </div>
  );
}
