/*
 * Binds the keys of the script editor to commands: the flow between elements, their types, marks,
 * undo and zoom. A command that returns false leaves the key to whatever handles it next.
 */
import { baseKeymap, chainCommands, toggleMark } from "prosemirror-commands";
import { redo, undo } from "prosemirror-history";
import { keymap } from "prosemirror-keymap";
import type { Plugin } from "prosemirror-state";
import {
  cycleElementType,
  enterElementFlow,
  setElementType,
  zoomInCommand,
  zoomOutCommand,
} from "./element-commands.ts";
import { screenplaySchema } from "./schema.ts";

export function buildScreenplayKeymap(): Plugin {
  // The marks come from the schema of the page, so a mark toggled here is one its documents can
  // hold.
  const { bold, italic, underline } = screenplaySchema.marks;
  // "Mod" is Cmd on a Mac and Ctrl elsewhere. Redo and zooming in have two bindings each, since
  // habits and keyboard layouts differ.
  return keymap({
    Enter: enterElementFlow,
    // There are no line breaks inside a line of a screenplay.
    "Shift-Enter": chainCommands(enterElementFlow, baseKeymap.Enter!),
    Tab: cycleElementType,
    "Mod-0": setElementType("general"),
    "Mod-1": setElementType("scene-heading"),
    "Mod-2": setElementType("action"),
    "Mod-3": setElementType("character"),
    "Mod-4": setElementType("parenthetical"),
    "Mod-5": setElementType("dialogue"),
    "Mod-6": setElementType("transition"),
    "Mod-7": setElementType("shot"),
    "Mod-8": setElementType("direction"),
    "Mod-b": toggleMark(bold),
    "Mod-i": toggleMark(italic),
    "Mod-u": toggleMark(underline),
    "Mod-z": undo,
    "Shift-Mod-z": redo,
    "Mod-y": redo,
    "Mod-=": zoomInCommand,
    "Mod-+": zoomInCommand,
    "Mod--": zoomOutCommand,
  });
}
