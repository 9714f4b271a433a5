import type { Answer, Call, Sandbox } from "../service.ts";

/** Hands a call on to the model host, at the address it is really meant for. */
export async function relay(call: Call, sandbox: Sandbox): Promise<Answer> {
  const wanted = call.headers["x-fal-target-url"] ?? "";
  const target = URL.canParse(wanted) ? new URL(wanted) : null;
  if (target?.protocol !== "https:" || !/(^|\.)fal\.(run|ai)$/.test(target.hostname)) {
    return { status: 412, body: { message: `"${wanted}" is no address of the model host.` } };
  }
  // Only now, because signing in should not wait for everything that makes pictures.
  const { modelHost } = await import("../model-host/model-host.ts");
  return modelHost(
    { ...call, path: `/${target.host}${target.pathname}`, query: target.searchParams },
    sandbox,
  );
}
