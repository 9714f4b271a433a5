import { randomUUID } from "node:crypto";
import type { Answer, Call, Sandbox, Service } from "../service.ts";
import { cancel, resultOf, statusOf, submit } from "./jobs.ts";

/** Stands in for the hosted image and video models. The path begins with the host that the client meant:
 *
 *  - `/queue.fal.run/<model>` takes a job; `/queue.fal.run/<first two parts>/requests/<id>` tells how it goes;
 *  - `/rest.fal.ai/storage/upload/initiate` says where to put a file and where it is found afterwards. */
export const modelHost: Service = (call, sandbox) => {
  const [, host = "", path = ""] = call.path.match(/^\/([^/]+)\/(.*)$/) ?? [];
  if (host === "queue.fal.run") return queue(call, path, sandbox);
  if (host === "rest.fal.ai" && /^storage\/upload\/initiate(-multipart)?$/.test(path))
    return upload(call, sandbox);
  return notFound(call.path);
};

function queue(call: Call, path: string, sandbox: Sandbox): Answer | Promise<Answer> {
  const [, id = "", what = ""] = path.match(/^[^/]+\/[^/]+\/requests\/([^/]+)\/?(.*)$/) ?? [];
  if (!id) return call.method === "POST" ? submit(path, call.json(), sandbox) : notFound(call.path);
  if (call.method === "GET" && what === "status") return statusOf(id, call.query.get("logs") === "1");
  if (call.method === "GET" && what === "") return resultOf(id);
  if (call.method === "PUT" && what === "cancel") return cancel(id);
  return notFound(call.path);
}

function upload(call: Call, { address }: Sandbox): Answer {
  const { file_name } = call.json() as { file_name?: string };
  const name = (file_name ?? "file").replace(/[^\w.-]+/g, "_").slice(-80);
  const url = `${address}/files/${randomUUID()}-${name}`;
  return { body: { upload_url: url, file_url: url } };
}

function notFound(path: string): Answer {
  return { status: 404, body: { detail: `Path ${path} not found` } };
}
