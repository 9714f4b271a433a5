import { useState } from "react";
import { Button } from "../../kit/button.tsx";
import { Choices } from "../../kit/choices.tsx";
import styles from "./prompt.module.css";

export interface CatalogEntry {
  id: string;
  title: string;
  text: string;
}

/** One example out of a catalog in groups. Pressing the chosen one takes it back. */
export function StyleCatalog({
  label,
  groups,
  startsWith,
  chosen,
  onChoose,
}: {
  label: string;
  groups: readonly { name: string; entries: readonly CatalogEntry[] }[];
  startsWith: string;
  chosen: string | null;
  onChoose: (id: string | null) => void;
}) {
  const [shown, setShown] = useState(startsWith);
  const group = groups.find(({ name }) => name === shown) ?? groups[0]!;
  return (
    <>
      <Choices
        label={label}
        look="chips"
        choices={groups.map(({ name }) => ({ id: name, label: name }))}
        chosen={group.name}
        onChoose={setShown}
      />
      <div className={styles.entries}>
        {group.entries.map(({ id, title, text }) => (
          <button
            key={id}
            type="button"
            className={styles.entry}
            aria-pressed={id === chosen}
            onClick={() => onChoose(id === chosen ? null : id)}
          >
            <b>{title}</b>
            <small>{text}</small>
          </button>
        ))}
      </div>
      {chosen && (
        <Button size="small" tone="quiet" onClick={() => onChoose(null)}>
          Clear selection
        </Button>
      )}
    </>
  );
}
