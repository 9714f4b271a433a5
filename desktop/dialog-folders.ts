import fs from "node:fs";
import path from "node:path";
import { isFolder } from "./folders.ts";
import { replaceFile } from "./replace-file.ts";

/** Where each kind of file dialog was left, kept from one start to the next. */
export interface DialogFolders {
  /** Where a dialog begins, and the name it proposes. Files are opened where the last ones of their kind were found, else
   *  at the asker's own path; they are saved at that path, else where it was done last. Else it is the first of the usual
   *  places that exists. */
  start(
    dialog: { purpose: string; defaultPath?: string; isSave: boolean },
    usual: readonly string[],
  ): Promise<{ folder: string; name: string }>;
  remember(purpose: string, folder: string): void;
}

export function openDialogFolders(dataFolder: string): DialogFolders {
  const file = path.join(dataFolder, "dialog-folders.json");
  const read = (): Record<string, string> => {
    try {
      return JSON.parse(fs.readFileSync(file, "utf8"));
    } catch {
      return {};
    }
  };
  return {
    async start({ purpose, defaultPath = "", isSave }, usual) {
      const isWhole = path.isAbsolute(defaultPath);
      const isItself = isWhole && !isSave && (await isFolder(defaultPath));
      const asked = isItself ? defaultPath : isWhole ? path.dirname(defaultPath) : "";
      const name = isSave ? path.basename(defaultPath) : "";
      const left = read()[purpose];
      const isLeftFirst = !isSave && left && (await isFolder(left));
      if (asked && !isLeftFirst) return { folder: await nearestFolder(asked), name };
      for (const folder of [left, ...usual]) {
        if (folder && (await isFolder(folder))) return { folder, name };
      }
      return { folder: "/", name };
    },
    remember(purpose, folder) {
      const folders = read();
      if (folders[purpose] === folder) return;
      try {
        fs.mkdirSync(dataFolder, { recursive: true });
        replaceFile(file, JSON.stringify({ ...folders, [purpose]: folder }, null, 2));
      } catch (error) {
        // On a full disk the dialog may be about the way out: a place on another one.
        console.warn("[dialogs] A folder can't be remembered:", (error as Error).message);
      }
    },
  };
}

async function nearestFolder(wanted: string): Promise<string> {
  let folder = wanted;
  while (folder !== path.dirname(folder) && !(await isFolder(folder))) folder = path.dirname(folder);
  return folder;
}
