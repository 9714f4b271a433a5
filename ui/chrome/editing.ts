import type { MenuRole, UnderPointer } from "../../common/chrome.ts";
import { pressOf } from "../kit/accelerators.ts";
import { isTextField } from "../kit/is-text-field.ts";
import { roleLines } from "./roles.ts";

/** Carries out a standard command of editing on what has the focus. False for one that isn't editing, or that a
 *  page may not do by itself. */
export function edit(role: MenuRole): boolean {
  const isInText = isTextField(document.activeElement);
  if (!isInText && isTakenByScreen(role)) return true;
  switch (role) {
    case "undo":
    case "redo": {
      // Without a text in hand the browser would undo in one that was left.
      if (!isInText) return true;
      // An editor with a history of its own takes the event; the browser's undo would tear up its text.
      const inputType = role === "undo" ? "historyUndo" : "historyRedo";
      const event = new InputEvent("beforeinput", {
        inputType,
        bubbles: true,
        cancelable: true,
        composed: true,
      });
      if ((document.activeElement ?? document.body).dispatchEvent(event)) document.execCommand(role);
      return true;
    }
    case "cut":
    case "copy":
    case "delete":
    case "selectAll":
      document.execCommand(role);
      return true;
    default:
      return false;
  }
}

/** A screen that holds no text knows these commands by their keys. */
function isTakenByScreen(role: MenuRole): boolean {
  const line = roleLines[role];
  if (!line?.isEditing) return false;
  const keys = { ...pressOf(line.accelerator ?? role), bubbles: true, cancelable: true };
  const focus = document.activeElement ?? document.body;
  const isTaken = !focus.dispatchEvent(new KeyboardEvent("keydown", keys));
  focus.dispatchEvent(new KeyboardEvent("keyup", keys));
  return isTaken;
}

let wordUnderPointer: { select: () => void } | undefined;

/** What a context menu at this place is about. */
export function underPointer(event: MouseEvent): UnderPointer {
  const { clientX: x, clientY: y } = event;
  const target = event.target as HTMLElement;
  const field = target.closest<HTMLInputElement | HTMLTextAreaElement>("input, textarea");
  const isSecret = field?.type === "password";
  const isEditable = field ? isWritable(field) : target.isContentEditable;
  const selectionText = isSecret ? "" : field ? selectedIn(field) : (getSelection()?.toString() ?? "");

  wordUnderPointer = undefined;
  let word = "";
  const caret = isEditable && !isSecret ? document.caretPositionFromPoint(x, y) : null;
  if (caret) {
    const { offsetNode } = caret;
    const text = offsetNode === field ? field.value : (offsetNode.nodeValue ?? "");
    const [start, end] = wordBounds(text, caret.offset);
    word = text.slice(start, end);
    wordUnderPointer = {
      select() {
        if (offsetNode === field) field.setSelectionRange(start, end);
        else getSelection()?.setBaseAndExtent(offsetNode, start, offsetNode, end);
      },
    };
  }
  return { x, y, isEditable, selectionText, word };
}

/** Replaces the word that the last context menu was about, as if the user had typed it. */
export function replaceWord(word: string): void {
  wordUnderPointer?.select();
  document.execCommand("insertText", false, word);
}

/** Where the word around a place begins and ends; both are the same when there is none. */
function wordBounds(text: string, place: number): [start: number, end: number] {
  const before = /[\p{L}\p{M}'’]*$/u.exec(text.slice(0, place))?.[0] ?? "";
  const after = /^[\p{L}\p{M}'’]*/u.exec(text.slice(place))?.[0] ?? "";
  const word = before + after;
  // Quotation marks around a word are no part of it.
  const lead = /^['’]*/.exec(word)?.[0].length ?? 0;
  const trail = /['’]*$/.exec(word.slice(lead))?.[0].length ?? 0;
  const start = place - before.length + lead;
  return [start, Math.max(start, place + after.length - trail)];
}

function isWritable(field: HTMLInputElement | HTMLTextAreaElement): boolean {
  return !field.readOnly && !field.disabled && field.selectionStart !== null;
}

function selectedIn(field: HTMLInputElement | HTMLTextAreaElement): string {
  return field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0);
}
