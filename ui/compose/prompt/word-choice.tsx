import type { CSSProperties } from "react";
import styles from "./prompt.module.css";

/** Several out of many words, up to a limit: then the others rest until one is taken back. */
export function WordChoice({
  label,
  words,
  chosen,
  most,
  columns,
  onChange,
}: {
  label: string;
  words: readonly string[];
  chosen: readonly string[];
  most: number;
  columns: number;
  onChange: (chosen: string[]) => void;
}) {
  const isFull = chosen.length >= most;
  return (
    <div
      role="group"
      aria-label={label}
      className={styles.words}
      data-full={isFull ? "" : undefined}
      style={{ "--columns": columns } as CSSProperties}
    >
      {words.map((word) => {
        const isChosen = chosen.includes(word);
        return (
          <button
            key={word}
            type="button"
            className={styles.word}
            title={word}
            aria-pressed={isChosen}
            aria-disabled={(isFull && !isChosen) || undefined}
            onClick={() => {
              if (isChosen) onChange(chosen.filter((each) => each !== word));
              else if (!isFull) onChange([...chosen, word]);
            }}
          >
            {word}
          </button>
        );
      })}
    </div>
  );
}
