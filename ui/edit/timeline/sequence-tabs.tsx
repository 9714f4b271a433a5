import { memo, useEffect, useRef, useState } from "react";
import { ariaShortcut, shownAccelerator } from "../../kit/accelerators.ts";
import { confirmWithUser } from "../../kit/ask.tsx";
import { Button, IconButton } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Popover } from "../../kit/popover.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { useExportStore } from "../../stores/export.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { recorded } from "./steps.ts";
import styles from "./timeline.module.css";

const timeline = useTimelineStore.getState;
const exportKeys = "CmdOrCtrl+E";

export function SequenceTabs() {
  const sequences = useTimelineStore((state) => state.sequences);
  const activeSequenceId = useTimelineStore((state) => state.activeSequenceId);
  const hasKeys = useProjectStore((state) => state.appMode === "edit");
  return (
    <div className={styles.sequences}>
      <div
        role="tablist"
        aria-label="Sequences"
        className={styles.tabs}
        onWheel={(event) => event.currentTarget.scrollBy(event.deltaY, 0)}
      >
        {sequences.map(({ id, name, isMaster }) => (
          <SequenceTab
            key={id}
            id={id}
            name={name}
            isMaster={isMaster}
            isSelected={id === activeSequenceId}
            isOnlyOne={sequences.length === 1}
          />
        ))}
      </div>
      <NewSequence />
      {activeSequenceId && (
        <Button
          tone="quiet"
          size="small"
          icon="share"
          data-tip={hasKeys ? `Export Sequence (${shownAccelerator(exportKeys)})` : "Export Sequence"}
          aria-keyshortcuts={hasKeys ? ariaShortcut(exportKeys) : undefined}
          onClick={() => useExportStore.getState().openDialog(activeSequenceId)}
        >
          Export
        </Button>
      )}
    </div>
  );
}

interface SequenceTabProps {
  id: string;
  name: string;
  isMaster: boolean;
  isSelected: boolean;
  isOnlyOne: boolean;
}

/** Stays as it is while clips are dragged: there may be one for each scene. */
const SequenceTab = memo(function SequenceTab({
  id,
  name,
  isMaster,
  isSelected,
  isOnlyOne,
}: SequenceTabProps) {
  const [renamedAt, setRenamedAt] = useState<HTMLElement>();
  const tab = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    if (isSelected) tab.current!.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [isSelected]);

  async function remove(): Promise<void> {
    if (await confirmWithUser(`Delete sequence "${name}"?`, "Delete"))
      recorded(() => timeline().deleteSequence(id));
  }
  return (
    <span ref={tab} className={styles.tab} data-selected={isSelected || undefined}>
      <button
        type="button"
        role="tab"
        aria-selected={isSelected}
        data-tip={isMaster ? "Master Timeline (locked)" : "Click to select, double-click to rename"}
        onClick={() => timeline().setActiveSequence(id)}
        onDoubleClick={(event) => isMaster || setRenamedAt(event.currentTarget)}
      >
        <span className={styles.tabName}>{name}</span>
        {isMaster && <Icon name="lock" size={12} />}
      </button>
      {!isMaster && !isOnlyOne && (
        <IconButton size="small" icon="close" label="Close sequence" onClick={remove} />
      )}
      {renamedAt && (
        <Popover label="Rename sequence" at={renamedAt} onClose={() => setRenamedAt(undefined)}>
          <Name
            label="Rename sequence:"
            name={name}
            onDone={(name) => {
              setRenamedAt(undefined);
              if (name) recorded(() => timeline().renameSequence(id, name));
            }}
          />
        </Popover>
      )}
    </span>
  );
});

function NewSequence() {
  const [isNaming, setNaming] = useState(false);
  if (!isNaming) {
    return (
      <IconButton size="small" icon="plus" label="Create new sequence" onClick={() => setNaming(true)} />
    );
  }
  return (
    <Name
      placeholder="Sequence name..."
      onDone={(name) => {
        setNaming(false);
        if (name) recorded(() => timeline().createSequence(name));
      }}
      keepsOnLeave
    />
  );
}

/** Answers once: leaving the field comes after Enter and Escape too. */
function Name({
  name = "",
  onDone,
  keepsOnLeave = false,
  ...field
}: {
  name?: string;
  label?: string;
  placeholder?: string;
  onDone: (name: string) => void;
  keepsOnLeave?: boolean;
}) {
  const [typed, setTyped] = useState(name);
  const isDone = useRef(false);
  const answer = (name: string) => {
    if (isDone.current) return;
    isDone.current = true;
    onDone(name.trim());
  };
  return (
    <TextField
      {...field}
      aria-label={field.label ?? "Sequence name"}
      autoFocus
      onFocus={({ target }) => target.select()}
      value={typed}
      onChange={setTyped}
      onBlur={() => keepsOnLeave && answer(typed)}
      onKeyDown={({ key }) => {
        if (key === "Enter") answer(typed);
        else if (key === "Escape") answer("");
      }}
    />
  );
}
