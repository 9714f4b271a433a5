import type { Answer, Switch, SwitchKind } from "./service.ts";

/** Queued for one call of an endpoint, which then answers with it instead of something of its own. */
export interface QueuedReply {
  endpoint: string;
  reply: unknown;
}

export function createSwitches() {
  let on: Switch[] = [];
  const replies: QueuedReply[] = [];
  const waiting = new Set<() => void>();

  function take(kind: SwitchKind, endpoint: string): Switch | undefined {
    const found = on.find((item) => item.kind === kind && covers(item.endpoint, endpoint));
    if (!found) return undefined;
    found.times = (found.times ?? 1) - 1;
    if (found.times <= 0) on.splice(on.indexOf(found), 1);
    return found;
  }

  return {
    takeSwitch: take,
    async delay(endpoint: string): Promise<void> {
      const slow = take("slow", endpoint);
      if (!slow) return;
      const { promise, resolve: goOn } = Promise.withResolvers<void>();
      waiting.add(goOn);
      const timer = setTimeout(goOn, (slow.seconds ?? 5) * 1000);
      await promise;
      clearTimeout(timer);
      waiting.delete(goOn);
    },
    set(item: Switch) {
      if (item.kind !== "go-on") return void on.push({ ...item });
      on = on.filter(({ kind }) => kind !== "slow");
      for (const goOn of waiting) goOn();
    },
    queueReply(reply: QueuedReply) {
      replies.push(reply);
    },
    takeReply(endpoint: string): unknown {
      const index = replies.findIndex((item) => covers(item.endpoint, endpoint));
      return index < 0 ? undefined : replies.splice(index, 1)[0]?.reply;
    },
    /** The answer of a service that does not do its work this time. */
    refusal(service: string, path: string): Answer | undefined {
      const endpoint = `${service}${path}`;
      if (take("expired-token", endpoint))
        return failure(service, 401, "UNAUTHENTICATED", "The token has expired.");
      if (take("overloaded", endpoint)) {
        return failure(service, 503, "UNAVAILABLE", "The model is overloaded. Please try again later.");
      }
      const fail = take("fail", endpoint);
      if (!fail) return undefined;
      const usual = failure(service, fail.status ?? 500, "INTERNAL", "An internal error has occurred.");
      return fail.body === undefined ? usual : { ...usual, body: fail.body as Answer["body"] };
    },
  };
}

/** An endpoint is meant by its address from any part on: `google`, `v1/music`, `fal-ai/flux-2-pro`. */
function covers(wanted: string | undefined, endpoint: string): boolean {
  const parts = (text: string) => `/${text.replace(/^\/+/, "")}`;
  return !wanted || parts(endpoint).includes(parts(wanted));
}

/** Every service has its own place for the message. */
function failure(service: string, status: number, code: string, message: string): Answer {
  if (service === "google") return { status, body: { error: { code: status, message, status: code } } };
  if (service === "voice") return { status, body: { detail: { status: code.toLowerCase(), message } } };
  return { status, body: { code: code.toLowerCase(), message, error: message } };
}
