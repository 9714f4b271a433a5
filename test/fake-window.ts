import { vi } from "vitest";
import { createBridgeObject } from "../bridge/bridge-object.ts";
import type { EventChannel } from "../bridge/catalogue.ts";

/** What the window's stores need of a page: window events, local storage, and the real bridge object over a
 *  connection that only remembers. Undone with `vi.unstubAllGlobals()`. */
export function openFakeWindow() {
  const answers: Record<string, unknown> = {};
  const requests: { channel: string; argument: unknown; about: unknown }[] = [];
  const messages: { channel: string; argument: unknown }[] = [];
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const studioBridge = createBridgeObject({
    async ask(channel, argument, about) {
      // As over the socket: what is sent is the state of this moment.
      requests.push(structuredClone({ channel, argument, about }));
      const answer = answers[channel];
      return typeof answer === "function" ? answer(argument, about) : answer;
    },
    tell: (channel, argument) => void messages.push({ channel, argument }),
    listen(channel, listener) {
      const ofChannel = listeners.get(channel) ?? new Set();
      listeners.set(channel, ofChannel.add(listener));
      return () => ofChannel.delete(listener);
    },
  });

  const storage = new Map<string, string>();
  const localStorage = {
    isFull: false,
    getItem: (key: string) => storage.get(key) ?? null,
    setItem(key: string, value: string) {
      if (this.isFull) throw new DOMException("No room", "QuotaExceededError");
      storage.set(key, value);
    },
    removeItem: (key: string) => void storage.delete(key),
  };

  const events: [name: string, detail: unknown][] = [];
  const window = Object.assign(new EventTarget(), { studioBridge });
  const dispatch = window.dispatchEvent.bind(window);
  window.dispatchEvent = (event) => {
    events.push([event.type, (event as CustomEvent).detail ?? undefined]);
    return dispatch(event);
  };

  vi.stubGlobal("window", window);
  vi.stubGlobal("localStorage", localStorage);
  return {
    /** What the main process was asked, oldest first. */
    requests,
    /** What it was told without an answer. */
    messages,
    /** What it answers, by channel; a function is asked each time. */
    answers,
    /** The window events that were fired. */
    events,
    localStorage,
    push(channel: EventChannel, payload?: unknown) {
      for (const listener of [...(listeners.get(channel) ?? [])]) listener(payload);
    },
  };
}
