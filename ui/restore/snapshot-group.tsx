/*
 * Draws one age as a heading that folds, with a button for each of its backups. It keeps no state:
 * the dialog decides what is open and selected, and hears of clicks through onToggle and onSelect.
 */
import type { BackupInfo } from "../../bridge/contracts/project.ts";
import { fileSize } from "../../common/words.ts";
import { Icon } from "../kit/icon.tsx";
import type { BackupGroup } from "./ages.ts";
import styles from "./restore.module.css";
import { contentsOf, dateOf, timeOf } from "./words.ts";

export interface SnapshotGroupProps extends BackupGroup {
  isOpen: boolean;
  onToggle: () => void;
  /**
   * Compared by name and not by identity, so the mark survives a reload of the list, which brings
   * new objects.
   */
  selected: BackupInfo | undefined;
  /**
   * Locks the backups but not the heading, so groups can still be folded during a restore.
   */
  disabled: boolean;
  onSelect: (backup: BackupInfo) => void;
}

/** The backups of one age. */
export function SnapshotGroup({
  id,
  label,
  rhythm,
  backups,
  isOpen,
  onToggle,
  selected,
  disabled,
  onSelect,
}: SnapshotGroupProps) {
  // Within a day the time is enough to tell backups apart. Over a week or more the same time comes
  // up again, so the date is put before it.
  const isOld = id === "week" || id === "older";
  return (
    <section>
      <button type="button" className={styles.group} aria-expanded={isOpen} onClick={onToggle}>
        <Icon name={isOpen ? "chevron-down" : "chevron-right"} />
        <b>{label}</b>
        <small>{rhythm}</small>
        <span>{backups.length}</span>
      </button>
      {isOpen &&
        backups.map((backup) => (
          <button
            key={backup.name}
            type="button"
            className={styles.backup}
            aria-pressed={backup.name === selected?.name}
            disabled={disabled}
            onClick={() => onSelect(backup)}
          >
            <b>{isOld ? `${dateOf(backup)}, ${timeOf(backup)}` : timeOf(backup)}</b>
            <span>
              <Icon name="disk" size={12} /> {fileSize(backup.size)}
            </span>
            <small>{contentsOf(backup)}</small>
          </button>
        ))}
    </section>
  );
}
