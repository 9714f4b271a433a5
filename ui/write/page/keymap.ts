import { baseKeymap, chainCommands, toggleMark } from "prosemirror-commands";
import { redo, undo } from "prosemirror-history";
import { keydownHandler } from "prosemirror-keymap";
import { type Command, Plugin } from "prosemirror-state";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { elementDigits } from "../../../common/screenplay/element-types.ts";
import {
  cycleElementType,
  enterElementFlow,
  setElementType,
  zoomInCommand,
  zoomOutCommand,
} from "./element-commands.ts";
import { finishInFront } from "./first-letters.ts";
import { screenplaySchema } from "./schema.ts";

export function buildScreenplayKeymap(): Plugin {
  const { bold, italic, underline } = screenplaySchema.marks;
  const enter = chainCommands(finishInFront, enterElementFlow);
  const commands = keydownHandler({
    Enter: enter,
    // There are no line breaks inside a line of a screenplay.
    "Shift-Enter": chainCommands(enter, baseKeymap.Enter!),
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
  return new Plugin({ props: { handleKeyDown: (view, press) => commands(view, withoutCapsLock(press)) } });
}

/** With Caps Lock, Shift makes small letters: Ctrl+Shift+I would be taken for Ctrl+I, and never reach the menu. */
function withoutCapsLock(press: KeyboardEvent): KeyboardEvent {
  const { key, keyCode, shiftKey, ctrlKey, metaKey, altKey } = press;
  if (!shiftKey || key.length > 1) return press;
  const init = { key: key.toUpperCase(), keyCode, shiftKey, ctrlKey, metaKey, altKey };
  return new KeyboardEvent("keydown", init);
}

function elementKeys(): Record<string, Command> {
  const digits = Object.entries(elementDigits) as [ElementType, number][];
  return Object.fromEntries(digits.map(([type, digit]) => [`Mod-${digit}`, setElementType(type)]));
}
