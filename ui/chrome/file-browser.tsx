import { type ReactNode, useEffect, useState } from "react";
import type { FileFilter, FolderEntry, Place } from "../../common/chrome.ts";
import { Button, IconButton } from "../kit/button.tsx";
import type { IconName } from "../kit/icon.tsx";
import { Icon } from "../kit/icon.tsx";
import { EmptyState, ErrorBox } from "../kit/panel.tsx";
import { Picture } from "../kit/picture.tsx";
import { Select } from "../kit/select.tsx";
import { Spinner } from "../kit/spinner.tsx";
import { TextField } from "../kit/text-field.tsx";
import { Player } from "../media/player.tsx";
import type { DesktopLine } from "./desktop.ts";
import styles from "./file-dialog.module.css";
import { FileList } from "./file-list.tsx";
import { type Folder, nameOf, parentOf, pathIn } from "./folder.ts";
import {
  hasExtension,
  isPackage,
  nothingSelected,
  type Selection,
  type Sorting,
  sorted,
} from "./folder-view.ts";

export interface FileBrowserProps {
  desktop: DesktopLine;
  folder: Folder;
  filters: readonly FileFilter[];
  filter: FileFilter | undefined;
  /** Only folders can be chosen. */
  foldersOnly: boolean;
  several: boolean;
  selection: Selection;
  onSelect: (selection: Selection) => void;
  /** The user wants what is selected: a folder to walk through is entered by itself. */
  onPick: (entries: FolderEntry[]) => void;
  /** A path typed by hand that is no folder to walk through; its error text is shown at the field. */
  onTyped: (found: { path: string; kind: "file" | "folder" | "missing" }) => string | undefined;
  mayMakeFolders: boolean;
  autoFocus: boolean;
}

/** Places, a path to type in, the folder's rows and a look at the chosen picture. */
export function FileBrowser(props: FileBrowserProps) {
  const { desktop, folder, filters, filter, foldersOnly, several, selection, onSelect } = props;
  const [sorting, setSorting] = useState<Sorting>({ by: "name", descending: false });
  const [places, setPlaces] = useState<Place[]>([]);
  useEffect(() => {
    desktop.ask("chrome:places").then(setPlaces, () => {});
  }, [desktop]);

  const isFolder = (entry: FolderEntry) => entry.kind === "folder" && !isPackage(entry, filters);
  const shown = (folder.entries ?? []).filter(
    (entry) => isFolder(entry) || foldersOnly || hasExtension(entry.name, filter),
  );
  const rows = sorted(shown, sorting, isFolder);
  const chosen = rows.filter((row) => selection.names.has(row.name));

  function go(path: string): void {
    onSelect(nothingSelected);
    folder.go(path);
  }

  return (
    <>
      <PathRow {...props} go={go} />
      <div className={styles.middle}>
        <nav className={styles.places} aria-label="Places">
          {places.map((place) => (
            <button
              key={place.path}
              type="button"
              aria-current={place.path === folder.path}
              onClick={() => go(place.path)}
            >
              <Icon name={placeIcons[place.kind]} />
              <span>{place.name}</span>
            </button>
          ))}
        </nav>
        <FileList
          // A new folder begins at its top.
          key={folder.path}
          rows={rows}
          icon={(entry) => (isFolder(entry) ? "folder" : iconOf(entry))}
          isOff={(entry) => foldersOnly && entry.kind === "file"}
          several={several}
          selection={selection}
          onSelect={onSelect}
          onOpen={() => {
            const [first] = chosen;
            if (first && chosen.length === 1 && isFolder(first)) go(pathIn(folder.path, first.name));
            else props.onPick(chosen);
          }}
          onLeave={() => go(parentOf(folder.path))}
          sorting={sorting}
          onSort={setSorting}
          autoFocus={props.autoFocus}
          remark={remarkOn(folder, rows.length, filter)}
        />
        {chosen.length === 1 && <Preview entry={chosen[0]!} path={pathIn(folder.path, chosen[0]!.name)} />}
      </div>
    </>
  );
}

/** The way up, the folder's path to read and to change by hand, and a new folder. */
function PathRow({
  desktop,
  folder,
  filters,
  mayMakeFolders,
  onTyped,
  go,
}: FileBrowserProps & { go: Folder["go"] }) {
  const [typed, setTyped] = useState<{ in: string; text: string; error?: string }>();
  const [newName, setNewName] = useState<string>();
  const [newError, setNewError] = useState<string>();
  const current = typed?.in === folder.path ? typed : { text: folder.path, error: undefined };

  async function follow(): Promise<void> {
    const refuse = (error?: string) => setTyped({ in: folder.path, text: current.text, error });
    try {
      const found = await desktop.ask("chrome:look-up", { folder: folder.path, typed: current.text });
      const isWay =
        found.kind === "folder" && !isPackage({ name: nameOf(found.path), kind: found.kind }, filters);
      if (!isWay) return refuse(onTyped(found));
      setTyped(undefined);
      go(found.path);
    } catch (error) {
      refuse((error as Error).message);
    }
  }

  async function make(): Promise<void> {
    try {
      await folder.make(newName ?? "");
      setNewName(undefined);
      setNewError(undefined);
    } catch (error) {
      setNewError((error as Error).message);
    }
  }

  return (
    <div className={styles.top}>
      <div className={styles.path}>
        <IconButton icon="arrow-up" label="Folder above" onClick={() => go(parentOf(folder.path))} />
        <TextField
          aria-label="Path"
          spellCheck={false}
          value={current.text}
          error={current.error}
          onChange={(text) => setTyped({ in: folder.path, text })}
          onKeyDown={(event) => event.key === "Enter" && follow()}
        />
        {mayMakeFolders && (
          <IconButton
            icon="folder-plus"
            label="New folder"
            aria-expanded={newName !== undefined}
            onClick={() => setNewName(newName === undefined ? "" : undefined)}
          />
        )}
      </div>
      {newName !== undefined && (
        <div className={styles.path}>
          <Icon name="folder" />
          <TextField
            aria-label="Name of the new folder"
            placeholder="Name of the new folder"
            autoFocus
            value={newName}
            error={newError}
            onChange={setNewName}
            onKeyDown={(event) => {
              if (event.key === "Enter" && newName.trim()) make();
              if (event.key !== "Escape") return;
              event.preventDefault();
              setNewName(undefined);
            }}
          />
          <Button disabled={!newName.trim()} onClick={make}>
            Create
          </Button>
        </div>
      )}
    </div>
  );
}

/** Which of several kinds of file is shown. */
export function FilterChoice({
  filters,
  filter,
  onChange,
}: {
  filters: readonly FileFilter[];
  filter: FileFilter | undefined;
  onChange: (filter: FileFilter | undefined) => void;
}) {
  if (filters.length === 0) return <span className={styles.filter} />;
  return (
    <div className={styles.filter}>
      <Select
        aria-label="Kind of file"
        options={filters.map(({ name }, position) => ({ value: String(position), label: name }))}
        value={String(filter ? filters.indexOf(filter) : 0)}
        onChange={(position) => onChange(filters[Number(position)])}
      />
    </div>
  );
}

function remarkOn(folder: Folder, count: number, filter: FileFilter | undefined): ReactNode {
  if (folder.error) return <ErrorBox message={folder.error} />;
  if (!folder.entries) return <Spinner size={24} label="Reading the folder" />;
  if (count > 0) return null;
  const isFiltered = folder.entries.length > 0 && filter;
  return (
    <EmptyState
      text={isFiltered ? `Nothing here is of the kind “${filter.name}”.` : "This folder is empty."}
    />
  );
}

function Preview({ entry, path }: { entry: FolderEntry; path: string }) {
  const kind = iconOf(entry);
  if (entry.kind === "folder" || (kind !== "image" && kind !== "film")) return null;
  return (
    <aside className={styles.preview} aria-label="Preview">
      {kind === "image" ? (
        <Picture path={path} alt={entry.name} />
      ) : (
        <div className={styles.film}>
          <Player label={entry.name} path={path} controls="row" keys={false} />
        </div>
      )}
      <b>{entry.name}</b>
    </aside>
  );
}

const placeIcons: Record<Place["kind"], IconName> = {
  home: "home",
  desktop: "image",
  documents: "file",
  downloads: "download",
  pictures: "camera",
  disk: "disk",
  folder: "film",
};

function iconOf({ name, kind }: FolderEntry): IconName {
  if (kind === "folder") return "film";
  if (/\.(png|jpe?g|webp|gif|svg|avif|bmp)$/i.test(name)) return "image";
  if (/\.(mp4|mov|webm|m4v|mkv)$/i.test(name)) return "film";
  if (/\.(mp3|wav|aac|m4a|ogg|flac)$/i.test(name)) return "music";
  return "file";
}
