import { useState } from "react";
import type { ChromePushes, FolderEntry } from "../../common/chrome.ts";
import type { DesktopLine } from "./desktop.ts";
import { FileBrowser } from "./file-browser.tsx";
import { FileDialog } from "./file-dialog.tsx";
import { pathIn, useFolder } from "./folder.ts";
import { isPackage, nothingSelected } from "./folder-view.ts";

export interface OpenDialogProps extends Omit<ChromePushes["chrome:show-open-dialog"], "id"> {
  desktop: DesktopLine;
  /** The chosen paths; none when the user changed their mind. */
  onAnswer: (filePaths: string[]) => void;
}

export function OpenDialog({ desktop, options, folder: start, onAnswer }: OpenDialogProps) {
  const { title = "Open", message, buttonLabel = "Open", filters = [], properties = [] } = options;
  const foldersOnly = properties.includes("openDirectory") && !properties.includes("openFile");
  const folder = useFolder(desktop, start, filters);
  const [filter, setFilter] = useState(filters[0]);
  const [selection, setSelection] = useState(nothingSelected);

  const chosen = (folder.entries ?? []).filter((entry) => selection.names.has(entry.name));
  const canBeChosen = (entry: FolderEntry) =>
    foldersOnly ? entry.kind === "folder" : entry.kind === "file" || isPackage(entry, filters);

  function press(): void {
    const [first] = chosen;
    if (foldersOnly && !first) onAnswer([folder.path]);
    else if (first && chosen.length === 1 && !canBeChosen(first)) {
      setSelection(nothingSelected);
      folder.go(pathIn(folder.path, first.name));
    } else pick(chosen);
  }

  function pick(entries: FolderEntry[]): void {
    const paths = entries.filter(canBeChosen).map((entry) => pathIn(folder.path, entry.name));
    if (paths.length > 0) onAnswer(paths);
  }

  return (
    <FileDialog
      {...{ title, message, filters, filter }}
      onFilter={setFilter}
      action={{ label: buttonLabel, disabled: chosen.length === 0 && !foldersOnly, press }}
      onCancel={() => onAnswer([])}
    >
      <FileBrowser
        desktop={desktop}
        folder={folder}
        filters={filters}
        filter={filter}
        foldersOnly={foldersOnly}
        several={properties.includes("multiSelections")}
        selection={selection}
        onSelect={setSelection}
        onPick={pick}
        onTyped={(found) => {
          if (found.kind === "missing") return "There is no such file or folder.";
          if (foldersOnly && found.kind === "file") return "Please choose a folder.";
          onAnswer([found.path]);
          return undefined;
        }}
        mayMakeFolders={properties.includes("createDirectory")}
        autoFocus
      />
    </FileDialog>
  );
}
