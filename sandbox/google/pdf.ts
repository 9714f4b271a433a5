import { inflateSync } from "node:zlib";

/** The text of a PDF whose fonts keep letters as letters, in the order in which it was set. */
export function textOfPdf(file: Uint8Array): string {
  const bytes = Buffer.from(file);
  const source = bytes.toString("latin1");
  const pages: string[] = [];
  for (const match of source.matchAll(/stream\r?\n/g)) {
    const start = match.index + match[0].length;
    const stream = bytes.subarray(start, source.indexOf("endstream", start));
    const page = textOfStream(inflated(stream).toString("latin1"));
    if (page) pages.push(page);
  }
  return pages.join("\n\n");
}

function inflated(stream: Buffer): Buffer {
  try {
    return inflateSync(stream);
  } catch {
    return stream;
  }
}

/** Text stands in brackets before the operators that show it; other operators begin a new line. */
function textOfStream(content: string): string {
  if (!/\bBT\b/.test(content)) return "";
  const tokens = content.matchAll(
    /\((?:\\.|[^\\()])*\)|<([\dA-Fa-f\s]+)>|(-?[\d.]+)\s+(-?[\d.]+)\s+T[dD]\b|\bT\*|\bTm\b|'/g,
  );
  let text = "";
  for (const [token, hex, , down] of tokens) {
    if (token.startsWith("(")) text += unescaped(token.slice(1, -1));
    else if (hex) text += Buffer.from(hex.replace(/\s/g, ""), "hex").toString("latin1").replace(/\0/g, "");
    else if (down === undefined || Number(down) !== 0) text += "\n";
  }
  return text.replace(/\n{3,}/g, "\n\n").trim();
}

function unescaped(text: string): string {
  const named: Record<string, string> = { n: "\n", r: "\n", t: "\t", b: "", f: "" };
  return text.replace(/\\(\d{1,3}|.)/gs, (_, code: string) =>
    /^\d/.test(code) ? String.fromCharCode(Number.parseInt(code, 8)) : (named[code] ?? code),
  );
}
