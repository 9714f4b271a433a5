import type { Answer, Call } from "../service.ts";

export function refuse(status: number, code: string, message: string): Answer {
  return { status, body: { detail: { status: code, message } } };
}

export function unknownVoice(id: string): Answer {
  return refuse(404, "voice_not_found", `A voice with the voice_id ${id} was not found.`);
}

export function missingField(field: string): Answer {
  return {
    status: 422,
    body: { detail: [{ type: "missing", loc: ["body", field], msg: "Field required" }] },
  };
}

/** The fields of a multipart request, or nothing when it isn't one. */
export async function formOf(call: Call): Promise<FormData> {
  const type = call.headers["content-type"] ?? "";
  if (!type.startsWith("multipart/form-data")) return new FormData();
  return new Response(new Uint8Array(call.body), { headers: { "content-type": type } }).formData();
}
