import type { Call } from "../service.ts";

/** What a language or picture model was asked. */
export interface Question {
  model: string;
  /** The standing instruction. */
  system: string;
  /** The words of the last turn. */
  said: string;
  /** Instruction and last turn together, for callers that put everything in one. */
  text: string;
  pictures: Uint8Array[];
  documents: Uint8Array[];
  /** Whose turn the last one was. */
  lastRole?: string;
  wantsJson: boolean;
  config: Record<string, unknown>;
}

interface Part {
  text?: string;
  inlineData?: { mimeType?: string; data?: string };
}

interface Content {
  role?: string;
  parts?: Part[];
}

export function readQuestion(call: Call, model: string): Question {
  const {
    contents = [],
    systemInstruction,
    generationConfig = {},
  } = call.json() as {
    contents?: Content[];
    systemInstruction?: Content;
    generationConfig?: Record<string, unknown>;
  };
  const last = contents.at(-1)?.parts ?? [];
  const system = textOf(systemInstruction?.parts);
  const said = textOf(last);
  const files = last.flatMap(({ inlineData }) => (inlineData ? [inlineData] : []));
  const bytes = (type: RegExp) =>
    files
      .filter((file) => type.test(file.mimeType ?? ""))
      .map((file) => Buffer.from(file.data ?? "", "base64"));
  return {
    model,
    system,
    said,
    text: `${system}\n\n${said}`.trim(),
    pictures: bytes(/^image\//),
    documents: bytes(/pdf$/),
    lastRole: contents.at(-1)?.role,
    wantsJson: generationConfig.responseMimeType === "application/json",
    config: generationConfig,
  };
}

function textOf(parts: Part[] = []): string {
  return parts.flatMap((part) => part.text ?? []).join("\n");
}

/** What follows a label on its line. */
export function after(text: string, label: string): string {
  const at = text.indexOf(label);
  return at < 0 ? "" : (text.slice(at + label.length).split("\n")[0] ?? "").trim();
}

/** What stands behind a label, or on the line below it. */
export function valueAfter(text: string, label: string): string {
  const at = text.indexOf(label);
  return at < 0
    ? ""
    : (
        text
          .slice(at + label.length)
          .trimStart()
          .split("\n")[0] ?? ""
      ).trim();
}

/** What stands under a heading such as `━━ CAST ━━`, up to the next one. */
export function under(text: string, heading: string): string {
  const pieces = text.split(/^━━ ?(.*?) ?━━.*$/m);
  const at = pieces.findIndex((piece, i) => i % 2 === 1 && piece.startsWith(heading));
  return at < 0 ? "" : pieces[at + 1]!.trim();
}

/** Finds a name in any script: `\b` knows Latin letters only. */
export function wholeName(name: string): RegExp {
  const letter = "[\\p{L}\\p{M}\\p{N}]";
  const itself = name.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  return new RegExp(`(?<!${letter})${itself}(?!${letter})`, "giu");
}
