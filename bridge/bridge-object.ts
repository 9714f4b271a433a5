import { events, messages, type PushedEvent, requests } from "./catalogue.ts";
import type { Connection } from "./connection.ts";
import type { StudioBridge } from "./contracts.ts";

/** Arguments that are not sent as they are given. */
const shapes: Record<string, (argument: unknown) => unknown> = {
  voiceEnhancePrompt: (rawPrompt) => ({ rawPrompt }),
  imageEnhancePrompt: (rawPrompt) => ({ rawPrompt }),
  voiceDesignFromText: (asked) => (typeof asked === "string" ? { description: asked } : asked),
  stylesPickReferenceImages: (options) => options ?? {},
  pickupShot: (request) => ({ ...(request as object), isPickupShot: true }),
};

/** Makes the object the window talks to, one member for each row of the catalogue. */
export function createBridgeObject(connection: Connection): StudioBridge {
  const bridge: Record<string, unknown> = {};
  const shaped = (member: string, argument: unknown) => shapes[member]?.(argument) ?? argument;

  for (const [member, channel] of Object.entries(requests)) {
    bridge[member] = (argument?: unknown, about?: unknown) =>
      connection.ask(channel, shaped(member, argument), about);
  }
  for (const [member, channel] of Object.entries(messages)) {
    bridge[member] = (argument?: unknown) => connection.tell(channel, shaped(member, argument));
  }
  for (const [channel, event] of Object.entries<PushedEvent>(events)) {
    const installed: (() => void)[] = [];
    const removeAll = () => {
      for (const remove of installed.splice(0)) remove();
    };
    bridge[`on${event.name}`] = (listener: (payload?: unknown) => void) => {
      if (!event.additive) removeAll();
      // Each registration is a listener of its own, so that the same function given twice is called twice.
      installed.push(
        connection.listen(channel, event.silent ? () => listener() : (payload) => listener(payload)),
      );
    };
    if (!event.permanent) bridge[`off${event.name}`] = removeAll;
  }
  return bridge as StudioBridge;
}
