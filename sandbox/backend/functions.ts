import { mail } from "../mailbox.ts";
import type { Answer, Call, Sandbox } from "../service.ts";
import { writeScene } from "../writing/scene.ts";
import { relay } from "./ai-proxy.ts";

/** What the backend's edge functions answer to a caller who is signed in, or to an administrator. */
export function callFunction(
  call: Call,
  sandbox: Sandbox,
  isAdministrator: boolean,
): Answer | Promise<Answer> {
  switch (call.path.replace("/functions/v1/", "")) {
    case "send-invite":
      return sendInvite(call, sandbox, isAdministrator);
    case "write-screenplay":
      return writeScreenplay(call, sandbox);
    case "ai-proxy":
      return relay(call, sandbox);
    default:
      return { status: 404, body: { code: "NOT_FOUND", message: "Requested function was not found" } };
  }
}

interface Invitation {
  type?: "invitation" | "reminder";
  to?: string;
  name?: string;
  inviteToken?: string;
  inviterName?: string;
}

function sendInvite(call: Call, { settings }: Sandbox, isAdministrator: boolean): Answer {
  const { type, to, name, inviteToken, inviterName = "The studio" } = call.json() as Invitation;
  if (type !== "invitation" && type !== "reminder") return { status: 400, body: "Unknown type of invite" };
  if (type === "reminder" && !isAdministrator)
    return { status: 401, body: "Only an administrator sends reminders" };
  if (!to?.includes("@") || !inviteToken)
    return { status: 422, body: "An invite needs an address and its token" };
  mail({
    to,
    subject:
      type === "invitation" ? `${inviterName} invites you to the studio` : "Your invitation is waiting",
    text: `Hello ${name || "there"}, come and make a film.`,
    link: `${settings.SITE_URL}/?${new URLSearchParams({ invite: inviteToken })}`,
  });
  return { body: { success: true } };
}

interface WritingOrder {
  idea?: string;
  precedingScript?: string;
  targetSeconds?: number;
  retry?: boolean;
}

function writeScreenplay(call: Call, sandbox: Sandbox): Answer {
  const order = call.json() as WritingOrder;
  const endpoint = `backend${call.path}`;
  const queued = sandbox.takeReply(endpoint);
  if (queued !== undefined && typeof queued !== "string") return { body: queued as object };
  if (sandbox.takeSwitch("empty-result", endpoint)) return { body: { text: "" } };
  if (sandbox.takeSwitch("content-refusal", endpoint)) {
    return { status: 422, body: { error: "The writer can't work with this idea." } };
  }
  if (!order.idea?.trim() && !order.precedingScript?.trim()) {
    return { status: 400, body: { error: "Describe an idea, or write a few lines to continue from." } };
  }
  const lines = writeScene({
    idea: order.idea,
    script: order.precedingScript,
    seconds: order.targetSeconds,
  });
  const json = JSON.stringify(lines, null, 1);
  // The writer model often wraps its answer in a code fence, even when told not to.
  const fenced = lines.length % 2 === 0 && !order.retry;
  const text = queued ?? (fenced ? `\`\`\`json\n${json}\n\`\`\`` : json);
  return {
    body: { text, usage: { inputTokens: tokensOf(call.body.toString()), outputTokens: tokensOf(text) } },
  };
}

function tokensOf(text: string): number {
  return Math.ceil(text.length / 4);
}
