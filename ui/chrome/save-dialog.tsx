import { useRef, useState } from "react";
import type { ChromePushes } from "../../common/chrome.ts";
import { MessageBox } from "../kit/message-box.tsx";
import { TextField } from "../kit/text-field.tsx";
import type { DesktopLine } from "./desktop.ts";
import { FileBrowser } from "./file-browser.tsx";
import styles from "./file-dialog.module.css";
import { FileDialog } from "./file-dialog.tsx";
import { nameOf, useFolder } from "./folder.ts";
import { isPackage, lengthWithoutExtension, nothingSelected, savedName } from "./folder-view.ts";

export interface SaveDialogProps extends Omit<ChromePushes["chrome:show-save-dialog"], "id"> {
  desktop: DesktopLine;
  /** Null when the user changed their mind. */
  onAnswer: (filePath: string | null) => void;
}

export function SaveDialog({
  desktop,
  options,
  folder: start,
  name: proposedName,
  onAnswer,
}: SaveDialogProps) {
  const { title = "Save", message, buttonLabel = "Save", nameFieldLabel = "Name", filters = [] } = options;
  const [filter, setFilter] = useState(filters[0]);
  const [selection, setSelection] = useState(nothingSelected);
  const [name, setName] = useState(proposedName);
  const [error, setError] = useState<string>();
  const [replacing, setReplacing] = useState<string>();
  const isFirstFocus = useRef(true);

  // Without a filter, the proposed name says what is a single thing here and not a folder to walk through.
  const extension = /\.(\w+)$/.exec(proposedName)?.[1];
  const kinds = filters.length > 0 || !extension ? filters : [{ name: extension, extensions: [extension] }];
  const folder = useFolder(desktop, start, kinds);

  async function save(typed: string): Promise<void> {
    const asked = savedName(typed, filter, proposedName);
    if (!asked) return;
    try {
      const found = await desktop.ask("chrome:look-up", { folder: folder.path, typed: asked });
      if (found.kind === "missing") return onAnswer(found.path);
      const isWay =
        found.kind === "folder" && !isPackage({ name: nameOf(found.path), kind: found.kind }, kinds);
      if (isWay) folder.go(found.path);
      else setReplacing(found.path);
    } catch (failure) {
      setError((failure as Error).message);
    }
  }

  return (
    <FileDialog
      {...{ title, message, filters, filter }}
      onFilter={setFilter}
      action={{ label: buttonLabel, disabled: !name.trim(), press: () => save(name) }}
      onCancel={() => onAnswer(null)}
    >
      <div className={styles.top}>
        <TextField
          label={nameFieldLabel}
          autoFocus
          spellCheck={false}
          value={name}
          error={error}
          onChange={(text) => {
            setName(text);
            setError(undefined);
          }}
          onFocus={(event) => {
            if (isFirstFocus.current) event.target.setSelectionRange(0, lengthWithoutExtension(name));
            isFirstFocus.current = false;
          }}
          onKeyDown={(event) => event.key === "Enter" && save(name)}
        />
      </div>
      <FileBrowser
        desktop={desktop}
        folder={folder}
        filters={kinds}
        filter={filter}
        foldersOnly={false}
        several={false}
        selection={selection}
        onSelect={(chosen) => {
          setSelection(chosen);
          const [only] = chosen.names;
          const entry = folder.entries?.find((entry) => entry.name === only);
          if (entry && (entry.kind === "file" || isPackage(entry, kinds))) setName(entry.name);
        }}
        onPick={([entry]) => entry && save(entry.name)}
        onTyped={(found) => {
          save(found.path);
          return undefined;
        }}
        mayMakeFolders
        autoFocus={false}
      />
      {replacing && (
        <MessageBox
          options={{
            type: "warning",
            message: `“${nameOf(replacing)}” is there already. Replace it?`,
            detail: options.replacedDetail ?? "What it holds now will be lost.",
            buttons: ["Replace", "Cancel"],
            defaultId: 1,
            cancelId: 1,
          }}
          onAnswer={(response) => {
            setReplacing(undefined);
            if (response === 0) onAnswer(replacing);
          }}
        />
      )}
    </FileDialog>
  );
}
