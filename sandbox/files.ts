import { createHash, randomUUID } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import { setTimeout } from "node:timers/promises";
import type { Answer, Call, Sandbox, Service } from "./service.ts";

/** Where finished pictures, videos and sounds are downloaded from, and where the studio uploads its own:
 *
 *  - PUT `<address>/files/<name>` keeps the bytes, GET reads them;
 *  - a large upload PUTs `<address>/files/<name>/1`, `…/2` and so on, and ends with POST `…/complete`. */
export function createFileServer(
  address: string,
  stateFolder: string,
  { takeSwitch, delay }: Pick<Sandbox, "takeSwitch" | "delay">,
): Pick<Sandbox, "publish" | "fetchFile"> & { serve: Service } {
  const folder = path.join(stateFolder, "files");
  fs.mkdirSync(folder, { recursive: true });
  forgetOldFiles(folder);
  const parts = new Map<string, Map<number, Buffer>>();

  const save = (name: string, bytes: Uint8Array) => fs.writeFileSync(path.join(folder, name), bytes);
  function read(name: string): Buffer | null {
    const file = path.join(folder, name);
    return isFileName(name) && fs.existsSync(file) ? fs.readFileSync(file) : null;
  }

  async function serve(call: Call): Promise<Answer> {
    const [name = "", part] = call.path.slice(1).split("/").map(decodeURIComponent);
    if (!isFileName(name)) return { status: 400, body: `"${name}" can't be the name of a file.` };

    if (call.method === "PUT" && part) {
      parts.set(name, (parts.get(name) ?? new Map()).set(Number(part), call.body));
      return { body: { partNumber: Number(part), etag: createHash("md5").update(call.body).digest("hex") } };
    }
    if (call.method === "PUT") {
      await delay(`/files/${name}`);
      save(name, call.body);
      return { body: "" };
    }
    if (call.method === "POST" && part === "complete") {
      const sent = [...(parts.get(name) ?? [])].sort(([one], [other]) => one - other);
      if (sent.length === 0) return { status: 404, body: "No part of this file was uploaded." };
      save(name, Buffer.concat(sent.map(([, bytes]) => bytes)));
      parts.delete(name);
      return { body: {} };
    }
    return download(call, name, read(name));
  }

  async function download(call: Call, name: string, bytes: Buffer | null): Promise<Answer> {
    const endpoint = `/files/${name}`;
    await delay(endpoint);
    // The address of each redirect says how many are still to come.
    const onTheWay = call.query.get("redirects");
    const redirect = onTheWay === null ? takeSwitch("redirect", endpoint) : undefined;
    const left = redirect ? (redirect.count ?? 1) : Number(onTheWay ?? 0);
    if (left > 0) {
      const status = redirect?.status ?? Number(call.query.get("status") ?? 302);
      const location = `${address}${endpoint}?redirects=${left - 1}&status=${status}`;
      return { status, headers: { location }, body: "" };
    }
    if (!bytes) return { status: 404, body: "There is no such file." };

    const headers = { "content-type": contentTypes[path.extname(name)] ?? "application/octet-stream" };
    const whole = { ...headers, "content-length": String(bytes.length), connection: "close" };
    const half = bytes.subarray(0, bytes.length / 2);
    if (takeSwitch("truncated", endpoint)) return { headers: whole, body: half };
    if (takeSwitch("cut", endpoint)) return { headers: whole, body: breakOffAfter(half) };
    return range(call, bytes, { ...headers, "accept-ranges": "bytes" });
  }

  return {
    serve,
    publish(bytes, extension) {
      const name = `${randomUUID()}.${extension.replace(/^\./, "")}`;
      save(name, bytes);
      return `${address}/files/${name}`;
    },
    async fetchFile(url) {
      if (url.startsWith("data:")) return new Uint8Array(await (await fetch(url)).arrayBuffer());
      // By name alone: an address of an earlier run, with another port, still finds its file.
      const name = url.match(/^http:\/\/127\.0\.0\.1:\d+\/files\/([^/?#]+)/)?.[1];
      return name ? read(decodeURIComponent(name)) : null;
    },
  };
}

const contentTypes: Record<string, string> = {
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".png": "image/png",
  ".webp": "image/webp",
  ".mp4": "video/mp4",
  ".mp3": "audio/mpeg",
  ".wav": "audio/wav",
  ".json": "application/json",
  ".zip": "application/zip",
};

function isFileName(name: string): boolean {
  return /^[^/\\\0]+$/.test(name) && name !== "." && name !== "..";
}

/** Players ask for a part of a file when they seek. */
function range(call: Call, bytes: Buffer, headers: Record<string, string>): Answer {
  const [, first = "", last = ""] = call.headers.range?.match(/^bytes=(\d*)-(\d*)$/) ?? [];
  if (!first && !last) return { headers, body: bytes };
  const start = first ? Number(first) : Math.max(0, bytes.length - Number(last));
  const end = first && last ? Math.min(Number(last), bytes.length - 1) : bytes.length - 1;
  const contentRange = `bytes ${start <= end ? `${start}-${end}` : "*"}/${bytes.length}`;
  return {
    status: start <= end ? 206 : 416,
    headers: { ...headers, "content-range": contentRange },
    body: start <= end ? bytes.subarray(start, end + 1) : "",
  };
}

async function* breakOffAfter(bytes: Uint8Array): AsyncGenerator<Uint8Array> {
  yield bytes;
  // Long enough for them to be on their way.
  await setTimeout(50);
  throw new Error("The connection breaks off, as it was asked to.");
}

/** Like the real hosts, which keep what they made for a few days. */
function forgetOldFiles(folder: string): void {
  const oldest = Date.now() - 3 * 24 * 3600_000;
  for (const name of fs.readdirSync(folder)) {
    const file = path.join(folder, name);
    if (fs.statSync(file).mtimeMs < oldest) fs.rmSync(file);
  }
}
