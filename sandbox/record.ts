import type { Call } from "./service.ts";

/** One call as a service received it. */
export interface RecordedCall {
  /** ISO-8601. */
  time: string;
  /** The name it answers under. What the backend's proxy hands on stands under "model-host". */
  service: string;
  method: string;
  /** Within the service; for the model host with the real host in front: `/queue.fal.run/fal-ai/flux-2-pro`. */
  path: string;
  query: Record<string, string>;
  headers: Record<string, string>;
  /** JSON as the value it stands for, a form as its fields with `{ name, type, size }` for a file, text as text and
   *  other bytes as `{ size }`. */
  body: unknown;
  /** 0 while the answer is being made. */
  status: number;
}

interface Entry extends Omit<RecordedCall, "body"> {
  content: Buffer;
}

/** A long evening sends many pictures; the oldest calls are forgotten beyond this. */
const mostBytes = 200_000_000;

export function createRecord() {
  const entries: Entry[] = [];
  let bytes = 0;

  return {
    add(service: string, call: Call): Entry {
      const target = service === "backend" && call.headers["x-fal-target-url"];
      const url = target && URL.canParse(target) ? new URL(target) : null;
      const entry: Entry = {
        time: new Date().toISOString(),
        service: url ? "model-host" : service,
        method: call.method,
        path: url ? `/${url.host}${url.pathname}` : call.path,
        query: withoutSecrets(Object.fromEntries(url?.searchParams ?? call.query), secretInQuery(service)),
        headers: withoutSecrets(call.headers, /^(authorization|cookie|.*api-?key)$/),
        content: call.body,
        status: 0,
      };
      entries.push(entry);
      bytes += entry.content.length;
      while (bytes > mostBytes) bytes -= entries.shift()!.content.length;
      return entry;
    },
    /** The calls whose service and path contain this. Whole pictures may lie in the others. */
    about(words: string): Promise<RecordedCall[]> {
      const asked = entries.filter(({ service, path }) => `${service}${path}`.includes(words));
      return Promise.all(
        asked.map(async ({ content, ...entry }) => ({
          ...entry,
          body: await readable(content, entry.headers["content-type"] ?? ""),
        })),
      );
    },
  };
}

const secretInBody = /^(password|code_verifier|auth_code|(access|refresh)_?token)$/i;

/** The backend's tables have a column `key`; elsewhere the word means the caller's own. */
function secretInQuery(service: string): RegExp {
  return service === "backend" ? /^(token|code|apikey)$/ : /^(token|code|key)$/;
}

function withoutSecrets<Value>(value: Value, secret: RegExp): Value {
  return JSON.parse(JSON.stringify(value), (name, inner) =>
    secret.test(name) && typeof inner === "string" ? "(hidden)" : inner,
  );
}

async function readable(content: Buffer, type: string): Promise<unknown> {
  if (content.length === 0) return null;
  if (type.includes("json")) {
    try {
      return withoutSecrets(JSON.parse(content.toString()), secretInBody);
    } catch {
      return content.toString();
    }
  }
  if (type.startsWith("text/")) return content.toString();
  if (!type.startsWith("multipart/form-data")) return { size: content.length };
  const form = await new Response(new Uint8Array(content), { headers: { "content-type": type } }).formData();
  return Object.fromEntries(
    [...form].map(([name, value]) => [
      name,
      typeof value === "string" ? value : { name: value.name, type: value.type, size: value.size },
    ]),
  );
}
