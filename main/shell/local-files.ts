import fs from "node:fs";
import path from "node:path";
import type { FileAnswer } from "../../desktop/desktop.ts";

const contentTypes: Record<string, string> = {
  ".mp4": "video/mp4",
  ".mov": "video/quicktime",
  ".webm": "video/webm",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".png": "image/png",
  ".gif": "image/gif",
  ".webp": "image/webp",
};

/** Serves `local://<path>`, the way every picture, video and sound of the user's disk reaches the window. */
export async function handleLocalProtocol({
  url,
  range,
}: {
  url: string;
  range?: string;
}): Promise<FileAnswer> {
  const file = localPath(url);
  let size: number;
  try {
    const stat = await fs.promises.stat(file);
    if (!stat.isFile()) return { status: 500, body: "Read error" };
    size = stat.size;
  } catch {
    return { status: 404, body: "Not found" };
  }
  const contentType = contentTypes[path.extname(file).toLowerCase()] ?? "application/octet-stream";
  const common = { "Content-Type": contentType, "Accept-Ranges": "bytes" };

  if (range === undefined) {
    const headers = {
      ...common,
      "Content-Length": size,
      // A picture that is made again under the same name must be seen anew.
      ...(contentType.startsWith("image/") ? { "Cache-Control": "no-store" } : {}),
    };
    return send(file, 200, headers, 0, size - 1);
  }

  const asked = /bytes=(\d+)-(\d*)/.exec(range);
  const start = Number(asked?.[1]);
  const end = Math.min(asked?.[2] ? Number(asked[2]) : size - 1, size - 1);
  if (!asked || start > end) return { status: 416, body: "Invalid range" };
  return send(
    file,
    206,
    { ...common, "Content-Range": `bytes ${start}-${end}/${size}`, "Content-Length": end - start + 1 },
    start,
    end,
  );
}

/** The file a `local` address names. A lone "%" in an old address is part of the name. */
function localPath(url: string): string {
  const encoded = url.slice("local://".length).split("?")[0] ?? "";
  try {
    return decodeURIComponent(encoded);
  } catch {
    return encoded;
  }
}

async function send(
  file: string,
  status: number,
  headers: Record<string, string | number>,
  start: number,
  end: number,
): Promise<FileAnswer> {
  if (end < start) return { status, headers, body: "" };
  try {
    return { status, headers, body: { file: await fs.promises.open(file), start, end } };
  } catch {
    return { status: 500, body: "Read error" };
  }
}
