import type { KeyboardEvent, ReactNode } from "react";
import { Signs } from "./signs.tsx";
import styles from "./tabs.module.css";

export interface TabsProps<Id extends string> {
  label: string;
  tabs: readonly { id: Id; label: ReactNode; tip?: string; disabled?: boolean }[];
  /** No tab is lit when it names none of them. */
  selected: Id | string | undefined;
  onSelect: (id: Id) => void;
  /** "bar" for the studio's modes and short choices, "line" above a panel's content. */
  look?: "bar" | "line";
}

/** One stop for the Tab key; the arrow keys move inside. */
export function Tabs<Id extends string>({ label, tabs, selected, onSelect, look = "bar" }: TabsProps<Id>) {
  const stop = tabs.find((tab) => tab.id === selected) ?? tabs[0];
  return (
    <div role="tablist" aria-label={label} className={styles.tabs} data-look={look} onKeyDown={moveFocus}>
      {tabs.map((tab) => (
        <button
          key={tab.id}
          type="button"
          role="tab"
          className={styles.tab}
          aria-selected={tab.id === selected}
          tabIndex={tab === stop ? 0 : -1}
          disabled={tab.disabled}
          data-tip={tab.tip}
          onClick={() => onSelect(tab.id)}
        >
          <Signs>{tab.label}</Signs>
        </button>
      ))}
    </div>
  );
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
  if (!step) return;
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=tab]:enabled")];
  const next = tabs.indexOf(document.activeElement as HTMLElement) + step;
  tabs.at(next % tabs.length)?.focus();
  event.preventDefault();
}
