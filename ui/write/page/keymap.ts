import { baseKeymap, chainCommands, toggleMark } from "prosemirror-commands";
import { redo, undo } from "prosemirror-history";
import { keymap } from "prosemirror-keymap";
import type { Command, Plugin } from "prosemirror-state";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { elementDigits } from "../../../common/screenplay/element-types.ts";
import {
  cycleElementType,
  enterElementFlow,
  setElementType,
  zoomInCommand,
  zoomOutCommand,
} from "./element-commands.ts";
import { screenplaySchema } from "./schema.ts";

export function buildScreenplayKeymap(): Plugin {
  const { bold, italic, underline } = screenplaySchema.marks;
  return keymap({
    Enter: enterElementFlow,
    // There are no line breaks inside a line of a screenplay.
    "Shift-Enter": chainCommands(enterElementFlow, baseKeymap.Enter!),
    Tab: cycleElementType,
    ...elementKeys(),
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

function elementKeys(): Record<string, Command> {
  const digits = Object.entries(elementDigits) as [ElementType, number][];
  return Object.fromEntries(digits.map(([type, digit]) => [`Mod-${digit}`, setElementType(type)]));
}
