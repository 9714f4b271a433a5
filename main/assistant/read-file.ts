import path from "node:path";
import { text as readAll } from "node:stream/consumers";
import type { AdExtractFileRequest, ExtractedFile } from "../../bridge/contracts/assistant.ts";
import { messageOf } from "../../common/result.ts";
import { decodeText } from "../../common/screenplay/import/script-file.ts";
import { demandText } from "../services/gemini/ask.ts";
import { writeTextAtomic } from "../storage/json-file.ts";
import type { Studio } from "../studio.ts";

/** A longer text is no message any more. */
const longestText = 30_000;
/** A Word file that gives less than this was probably read badly. */
const leastWords = 50;

/** What a file says that was dropped into the chat. */
export async function readDroppedFile(
  studio: Studio,
  { name, base64, mimeType }: AdExtractFileRequest,
): Promise<ExtractedFile> {
  const film = studio.project.path;
  console.log(
    `[ad:extract-file] called — name: ${name} base64 bytes: ${base64.length} mimeType: ${mimeType}`,
  );
  const bytes = Buffer.from(base64, "base64");
  const extension = name.split(".").at(-1)!.toLowerCase();
  console.log(`[ad:extract-file] ext: ${extension} buf size: ${bytes.length}`);
  const text = await textOf(studio, extension, bytes, base64);
  const preview = text.slice(0, 120).replace(/\n/g, "↵");
  console.log(`[ad:extract-file] extracted text length: ${text.length} — preview: ${preview}`);
  if (text.length <= longestText) return { success: true, text };
  const savedPath = film && keepInFilm(film, text);
  return { success: true, text: null, truncated: true, charCount: text.length, savedPath };
}

async function textOf(studio: Studio, extension: string, bytes: Buffer, base64: string): Promise<string> {
  switch (extension) {
    case "txt":
    case "md":
      return decodeText(bytes);
    case "pdf": {
      const text = await demandText(studio, {
        prompt: [
          { inlineData: { mimeType: "application/pdf", data: base64 } },
          {
            text: "Extract all text of this document verbatim. Keep its structure and line breaks as far as possible. Answer with the text only, without commentary.",
          },
        ],
      });
      console.log(`[ad:extract-file] Gemini PDF extraction length: ${text.length}`);
      return text;
    }
    case "docx":
      return wordText(bytes);
    default:
      throw new Error(`Unsupported file type: .${extension}. Drop a txt, md, pdf, or docx file.`);
  }
}

/** Some Word files hide their words from one way of reading and show them to the next. */
async function wordText(bytes: Buffer): Promise<string> {
  const { default: mammoth } = await import("mammoth");
  let text = (await mammoth.extractRawText({ buffer: bytes })).value;
  const isPoor = () => text.trim().length < leastWords;
  console.log(`[ad:extract-file] Word text length: ${text.length}`);
  if (isPoor()) {
    try {
      const html = plainText((await mammoth.convertToHtml({ buffer: bytes })).value);
      console.log(`[ad:extract-file] Word fallback by HTML, length: ${html.length}`);
      if (html.trim().length > text.trim().length) text = html;
    } catch (error) {
      console.error("[ad:extract-file] HTML conversion failed:", messageOf(error));
    }
  }
  if (isPoor()) {
    try {
      const runs = await textRuns(bytes);
      if (runs.length > text.trim().length) text = runs;
    } catch (error) {
      console.error("[ad:extract-file] raw zip extraction failed:", messageOf(error));
    }
  }
  return text;
}

function plainText(html: string): string {
  return html
    .replace(/<br\s*\/?>|<\/p>|<\/div>/gi, "\n")
    .replace(/<[^>]+>/g, "")
    .replaceAll("&nbsp;", " ")
    .replaceAll("&amp;", "&")
    .replaceAll("&lt;", "<")
    .replaceAll("&gt;", ">")
    .replaceAll("&quot;", '"')
    .replaceAll("&#39;", "'");
}

async function textRuns(bytes: Buffer): Promise<string> {
  const { fromBufferPromise } = await import("yauzl");
  const zip = await fromBufferPromise(bytes);
  for await (const entry of zip.eachEntry()) {
    if (entry.fileName !== "word/document.xml") continue;
    const xml = await readAll(await zip.openReadStreamPromise(entry));
    return [...xml.matchAll(/<w:t(?:\s[^>]*)?>([^<]*)<\/w:t>/g)]
      .map(([, run]) => run)
      .join("")
      .trim();
  }
  console.error("[ad:extract-file] word/document.xml not found in zip");
  return "";
}

function keepInFilm(film: string, text: string): string | null {
  const file = path.join(film, "project-source-material.txt");
  try {
    writeTextAtomic(file, text);
    return file;
  } catch {
    return null;
  }
}
