import type { MenuRole } from "../../common/chrome.ts";
import { isMac } from "../kit/accelerators.ts";

export interface RoleLine {
  label: (programName: string) => string;
  accelerator?: string;
  /** The browser itself serves the keys of editing, for whatever has the focus. */
  isEditing?: boolean;
}

const plain = (label: string) => () => label;

/** What the standard commands are called. Those missing here belong to a Mac's own menu bar, and a menu drawn in
 *  the window leaves them out. */
export const roleLines: { [Role in MenuRole]?: RoleLine } = {
  about: { label: (name) => `About ${name}` },
  quit: { label: (name) => `Quit ${name}`, accelerator: "CmdOrCtrl+Q" },
  close: { label: plain("Close Window"), accelerator: "CmdOrCtrl+W" },

  undo: { label: plain("Undo"), accelerator: "CmdOrCtrl+Z", isEditing: true },
  redo: { label: plain("Redo"), accelerator: "CmdOrCtrl+Shift+Z", isEditing: true },
  cut: { label: plain("Cut"), accelerator: "CmdOrCtrl+X", isEditing: true },
  copy: { label: plain("Copy"), accelerator: "CmdOrCtrl+C", isEditing: true },
  paste: { label: plain("Paste"), accelerator: "CmdOrCtrl+V", isEditing: true },
  delete: { label: plain("Delete"), isEditing: true },
  selectAll: { label: plain("Select All"), accelerator: "CmdOrCtrl+A", isEditing: true },

  reload: { label: plain("Reload"), accelerator: "CmdOrCtrl+R" },
  forceReload: { label: plain("Force Reload"), accelerator: "CmdOrCtrl+Shift+R" },
  toggleDevTools: { label: plain("Toggle Developer Tools"), accelerator: isMac ? "Alt+Cmd+I" : "F12" },
  togglefullscreen: { label: plain("Toggle Full Screen"), accelerator: isMac ? "Ctrl+Cmd+F" : "F11" },

  minimize: { label: plain("Minimize"), accelerator: "CmdOrCtrl+M" },
  zoom: { label: plain("Zoom") },
  front: { label: plain("Bring All to Front") },
};
