import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
} from "react";
import type { FolderEntry } from "../../common/chrome.ts";
import { fileSize } from "../../common/words.ts";
import { addsToChoice, isRightClickOfMac } from "../kit/clicks.ts";
import { Icon, type IconName } from "../kit/icon.tsx";
import { lineAfterKey, lineByTyping } from "../kit/menu-keys.ts";
import styles from "./file-dialog.module.css";
import { type Selection, type SortBy, type Sorting, select } from "./folder-view.ts";

const columns: { by: SortBy; title: string }[] = [
  { by: "name", title: "Name" },
  { by: "size", title: "Size" },
  { by: "modified", title: "Changed" },
];
const dates = new Intl.DateTimeFormat(undefined, { dateStyle: "medium", timeStyle: "short" });

export interface FileListProps {
  rows: readonly FolderEntry[];
  icon: (entry: FolderEntry) => IconName;
  /** Shown, but not to be chosen. */
  isOff: (entry: FolderEntry) => boolean;
  several: boolean;
  selection: Selection;
  onSelect: (selection: Selection) => void;
  /** A double click or Enter. */
  onOpen: () => void;
  onLeave: () => void;
  sorting: Sorting;
  onSort: (sorting: Sorting) => void;
  autoFocus: boolean;
  /** Lies over an empty list. */
  remark: ReactNode;
}

/** The rows of a folder: one stop for the Tab key, with arrow keys, typing, ranges and Enter inside. */
export function FileList({
  rows,
  icon,
  isOff,
  several,
  selection,
  onSelect,
  onOpen,
  onLeave,
  sorting,
  onSort,
  autoFocus,
  remark,
}: FileListProps) {
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  const typed = useRef({ text: "", at: 0 });
  useLayoutEffect(() => {
    if (autoFocus) list.current?.focus();
  }, [autoFocus]);
  useEffect(() => {
    if (selection.at >= 0) list.current?.children[selection.at]?.scrollIntoView({ block: "nearest" });
  }, [selection.at]);

  function choose(at: number, event: KeyboardEvent | MouseEvent): void {
    if (!rows[at] || isOff(rows[at])) return;
    const how = several && event.shiftKey ? "range" : several && addsToChoice(event) ? "beside" : "alone";
    onSelect(select(selection, rows, at, how));
  }

  function onKeyDown(event: KeyboardEvent): void {
    const isTyping = event.timeStamp - typed.current.at < 700;
    const command = event.ctrlKey || event.metaKey;
    if (event.key === "Enter") onOpen();
    else if (event.key === "Backspace" || (event.altKey && event.key === "ArrowUp")) onLeave();
    else if (command && event.key === "a" && several) {
      const all = rows.filter((row) => !isOff(row)).map((row) => row.name);
      onSelect({ ...selection, names: new Set(all) });
    } else if (event.key.length === 1 && !command && !event.altKey) {
      const text = (isTyping ? typed.current.text : "") + event.key;
      typed.current = { text, at: event.timeStamp };
      const names = rows.map((row) => row.name);
      const found = lineByTyping(names, selection.at, text);
      if (found !== undefined) onSelect(select(selection, rows, found));
    } else {
      const page = { PageDown: 12, PageUp: -12 }[event.key];
      const next = page
        ? Math.min(Math.max(selection.at + page, 0), rows.length - 1)
        : lineAfterKey(event.key, selection.at, rows.length);
      if (next === undefined) return;
      choose(next, event);
    }
    event.preventDefault();
  }

  return (
    <div className={styles.files}>
      <div className={styles.columns}>
        <span />
        {columns.map(({ by, title }) => (
          <button
            key={by}
            type="button"
            className={styles.column}
            onClick={() => onSort({ by, descending: sorting.by === by && !sorting.descending })}
          >
            {title}
            {sorting.by === by && (
              <Icon name={sorting.descending ? "chevron-down" : "chevron-up"} size={10} />
            )}
          </button>
        ))}
      </div>
      <div
        ref={list}
        role="listbox"
        aria-label="Files"
        aria-multiselectable={several}
        aria-activedescendant={selection.at >= 0 ? `${id}-${selection.at}` : undefined}
        tabIndex={0}
        className={styles.list}
        onKeyDown={onKeyDown}
      >
        {rows.map((row, at) => (
          <div
            key={row.name}
            id={`${id}-${at}`}
            role="option"
            aria-label={row.name}
            tabIndex={-1}
            aria-selected={selection.names.has(row.name)}
            aria-disabled={isOff(row) || undefined}
            className={styles.row}
            onMouseDown={(event) => {
              event.preventDefault();
              list.current?.focus();
              if (!isRightClickOfMac(event)) choose(at, event);
            }}
            onDoubleClick={onOpen}
          >
            <Icon name={icon(row)} />
            <span className={styles.name}>{row.name}</span>
            <span className={styles.number}>{row.kind === "file" && fileSize(row.size)}</span>
            <span className={styles.number}>{dates.format(row.modified)}</span>
          </div>
        ))}
      </div>
      {remark && <div className={styles.remark}>{remark}</div>}
    </div>
  );
}
