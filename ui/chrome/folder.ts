import { useEffect, useState } from "react";
import type { FileFilter, FolderEntry } from "../../common/chrome.ts";
import type { DesktopLine } from "./desktop.ts";

export interface Folder {
  path: string;
  /** None while the folder is being read. */
  entries: readonly FolderEntry[] | undefined;
  error: string | undefined;
  go: (path: string) => void;
  /** Makes a folder in this one and enters it. */
  make: (name: string) => Promise<void>;
}

/** The folder that a file dialog stands in. */
export function useFolder(desktop: DesktopLine, start: string, filters: readonly FileFilter[]): Folder {
  const [path, setPath] = useState(start);
  const [read, setRead] = useState<{ path: string; entries?: FolderEntry[]; error?: string }>();

  const extensions = filters.flatMap((filter) => filter.extensions).join();
  useEffect(() => {
    let isCurrent = true;
    desktop.ask("chrome:list-folder", { folder: path, packages: extensions.split(",") }).then(
      (entries) => isCurrent && setRead({ path, entries }),
      (error: Error) => isCurrent && setRead({ path, error: error.message }),
    );
    return () => {
      isCurrent = false;
    };
  }, [desktop, path, extensions]);

  const isRead = read?.path === path;
  return {
    path,
    entries: isRead ? read.entries : undefined,
    error: isRead ? read.error : undefined,
    go: setPath,
    async make(name) {
      const made = await desktop.ask("chrome:make-folder", { folder: path, name });
      setPath(made.path);
    },
  };
}

export function parentOf(path: string): string {
  return path.slice(0, path.lastIndexOf("/")) || "/";
}

export function nameOf(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

export function pathIn(folder: string, name: string): string {
  return folder === "/" ? `/${name}` : `${folder}/${name}`;
}
