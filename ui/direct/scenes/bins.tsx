import { type ReactNode, useState } from "react";
import { Button } from "../../kit/button.tsx";
import { type Dragged, startDrag } from "../../kit/drag.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon, type IconName } from "../../kit/icon.tsx";
import { localUrl } from "../../kit/local-url.ts";
import { ErrorBox } from "../../kit/panel.tsx";
import { Signs } from "../../kit/signs.tsx";
import styles from "./bins.module.css";
import type { ImportedTakes } from "./imported-takes.ts";

/** What stands above the scenes: pickup shots, and videos from elsewhere. Either can be dragged to the monitor as a
 *  whole. */
export function Bins({ children }: { children: ReactNode }) {
  return <div className={styles.bins}>{children}</div>;
}

interface BinProps {
  bin: Dragged["bin"];
  icon: IconName;
  title: string;
  text: string;
  /** What a press on that text does, where it is not the same as one on the bin. */
  onText?: () => void;
  /** At the right end. */
  end?: ReactNode;
  /** For one that folds. */
  isOpen?: boolean;
  onPress: () => void;
  /** The lines that hang on the pointer while it is dragged. */
  dragged: readonly string[];
  /** Without it the bin takes no pictures. */
  onPicture?: (path: string) => void;
  /** What it says while a picture hangs over it. */
  onPictureText?: string;
}

export function Bin(props: BinProps) {
  const { bin, icon, title, text, onText, end, isOpen, onPress, dragged, onPicture, onPictureText } = props;
  const { isOver, zone } = useDrop({
    accepts: ["picture"],
    disabled: !onPicture,
    onDrop: ({ picture }) => picture && onPicture?.(picture),
  });
  return (
    <div
      {...zone}
      className={styles.bin}
      draggable
      onDragStart={(event) => startDrag(event, { bin }, { shown: dragged })}
    >
      <Icon name={icon} />
      <span className={styles.words}>
        <button type="button" aria-expanded={isOpen} onClick={onPress}>
          <Signs>{title}</Signs>
        </button>
        {onText && !isOver ? (
          <button type="button" className={styles.text} onClick={onText}>
            <Signs>{text}</Signs>
          </button>
        ) : (
          <small>
            <Signs>{isOver ? onPictureText : text}</Signs>
          </small>
        )}
      </span>
      {end}
      {isOpen !== undefined && <Icon name={isOpen ? "chevron-down" : "chevron-right"} size={14} />}
    </div>
  );
}

/** The videos in the open bin. `hint` says where they can go. */
export function ImportedFiles({ imports, hint }: { imports: ImportedTakes; hint: string }) {
  const [shown, setShown] = useState<string>();
  const { files, select, isAdding } = imports;
  return (
    <div className={styles.files}>
      <Button size="small" icon="upload" onClick={() => void select()}>
        Select video files…
      </Button>
      {files.length === 0 ? (
        <p>No imported videos yet</p>
      ) : (
        <>
          <ul>
            {files.map(({ name, filePath }) => {
              const isShown = shown === filePath;
              return (
                <li key={filePath}>
                  <button
                    type="button"
                    aria-expanded={isShown}
                    draggable
                    onDragStart={(event) => startDrag(event, { video: filePath })}
                    onClick={() => setShown(isShown ? undefined : filePath)}
                  >
                    <span>{name}</span>
                    <small>{isShown ? "hide" : "preview"}</small>
                    <small>Drag to scene · click to preview</small>
                  </button>
                  {isShown && <video src={localUrl(filePath)} controls />}
                </li>
              );
            })}
          </ul>
          <p>{hint}</p>
        </>
      )}
      {isAdding && (
        <p className={styles.adding} role="status">
          Adding to scene…
        </p>
      )}
    </div>
  );
}

/** Stands also while the bin is closed: its videos may have been dropped by then. */
export function ImportProblem({ imports: { problem, forgetProblem } }: { imports: ImportedTakes }) {
  return problem && <ErrorBox message={problem} onDismiss={forgetProblem} />;
}
