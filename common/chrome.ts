/** What the desktop layer and the window tell each other about menus and dialogs. They are drawn in the
 *  window, in the studio's own look, by `ui/chrome/`; their channels begin with "chrome:" and are no part of
 *  the bridge. */

/** Standard commands that the desktop layer carries out itself. */
export type MenuRole =
  | "about"
  | "services"
  | "hide"
  | "hideOthers"
  | "unhide"
  | "quit"
  | "close"
  | "undo"
  | "redo"
  | "cut"
  | "copy"
  | "paste"
  | "delete"
  | "selectAll"
  | "startSpeaking"
  | "stopSpeaking"
  | "reload"
  | "forceReload"
  | "toggleDevTools"
  | "resetZoom"
  | "zoomIn"
  | "zoomOut"
  | "togglefullscreen"
  | "minimize"
  | "zoom"
  | "front";

/** One line of a menu, as data. */
export interface MenuItemData {
  /** Sent back when the line is chosen. */
  id?: string;
  label?: string;
  type?: "normal" | "separator" | "checkbox";
  role?: MenuRole;
  /** "CmdOrCtrl+Shift+S" */
  accelerator?: string;
  enabled?: boolean;
  checked?: boolean;
  submenu?: MenuItemData[];
}

export interface FileFilter {
  name: string;
  /** Without the dot; "*" for any. */
  extensions: string[];
}

export interface OpenDialogOptions {
  title?: string;
  defaultPath?: string;
  buttonLabel?: string;
  message?: string;
  filters?: FileFilter[];
  /** Files by default. A folder whose name has a filter's extension is picked like a file. */
  properties?: ("openFile" | "openDirectory" | "multiSelections" | "createDirectory")[];
  /** The dialog remembers its last folder for each purpose. */
  purpose?: string;
}

export interface SaveDialogOptions {
  title?: string;
  defaultPath?: string;
  buttonLabel?: string;
  nameFieldLabel?: string;
  message?: string;
  filters?: FileFilter[];
  properties?: "createDirectory"[];
  purpose?: string;
}

export interface MessageBoxOptions {
  type?: "none" | "info" | "warning" | "error" | "question";
  title?: string;
  message: string;
  detail?: string;
  buttons?: string[];
  defaultId?: number;
  cancelId?: number;
}
