import type { ScreenplayDocument, ScriptElement } from "../document.ts";
import { elementsToDocument } from "../elements.ts";
import { analyzeScript, type ScriptAnalysis } from "./analysis.ts";
import { parseFdx } from "./final-draft.ts";
import { parseFountain } from "./fountain.ts";
import { parsePlainText } from "./plain-text.ts";

/** Reads a script that was written elsewhere. Fails when the file is broken. */
export async function importScriptFile(
  file: Pick<File, "name" | "arrayBuffer">,
): Promise<{ doc: ScreenplayDocument; analysis: ScriptAnalysis }> {
  const text = decodeText(await file.arrayBuffer());
  if (/^(?:%PDF|\{\\rtf)/.test(text) || text.includes("\0")) {
    throw new Error(
      `${file.name} is no text. Save the script as Fountain, Final Draft or plain text, and import that.`,
    );
  }
  const elements = parseScript(file.name, text);
  return { doc: elementsToDocument(elements), analysis: analyzeScript(elements) };
}

export function parseScript(fileName: string, text: string): ScriptElement[] {
  switch (fileName.split(".").at(-1)?.toLowerCase()) {
    case "fountain":
      return parseFountain(text, { hasMarks: true });
    case "fdx":
      return parseFdx(text);
    case "txt":
      return parsePlainText(text);
    default:
      return text.includes("<?xml") && text.includes("FinalDraft") ? parseFdx(text) : parsePlainText(text);
  }
}

/** Texts are UTF-8. Older word processors on Windows write UTF-16, which says so, or Western European. */
export function decodeText(bytes: ArrayBuffer | Uint8Array): string {
  const [first, second] = bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes);
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("windows-1252").decode(bytes);
  }
}
