import { events } from "../bridge/catalogue.ts";
import type { Listener, StudioBridge } from "../bridge/contracts.ts";

/** The way to the main process; undefined in a page that the studio did not open. */
export function bridge(): StudioBridge | undefined {
  return globalThis.window?.studioBridge;
}

type StudioEvent = keyof typeof events;

const listeners = new Map<StudioEvent, Set<(payload?: unknown) => void>>();

/** Hears an event of the main process until the answer is called. The bridge itself keeps one listener for most
 *  events and drops the earlier one without a word, so the whole window listens through here. */
export function onStudioEvent<Channel extends StudioEvent>(
  channel: Channel,
  listener: Listener<Channel>,
): () => void {
  const hear = (payload?: unknown) => (listener as (payload?: unknown) => void)(payload);
  const ofChannel = listeners.get(channel) ?? listenToBridge(channel);
  ofChannel.add(hear);
  return () => {
    if (!ofChannel.delete(hear) || ofChannel.size > 0) return;
    listeners.delete(channel);
    member(`off${events[channel].name}`)?.();
  };
}

function listenToBridge(channel: StudioEvent): Set<(payload?: unknown) => void> {
  const ofChannel = new Set<(payload?: unknown) => void>();
  listeners.set(channel, ofChannel);
  member(`on${events[channel].name}`)?.((payload?: unknown) => {
    for (const hear of [...ofChannel]) {
      try {
        hear(payload);
      } catch (error) {
        console.error(`[bridge] ${channel}`, error);
      }
    }
  });
  return ofChannel;
}

/** Some events have no `off…`. */
function member(name: string): ((listener?: (payload?: unknown) => void) => void) | undefined {
  return bridge()?.[name as keyof StudioBridge] as ReturnType<typeof member>;
}
