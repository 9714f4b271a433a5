import type { ChromeMessages, ChromePushes, ChromeRequests } from "../../common/chrome.ts";

/** The window's line to the desktop layer, typed by its channels. */
export interface DesktopLine {
  ask<Channel extends keyof ChromeRequests>(
    channel: Channel,
    ...argument: undefined extends ChromeRequests[Channel]["takes"] ? [] : [ChromeRequests[Channel]["takes"]]
  ): Promise<ChromeRequests[Channel]["gives"]>;
  tell<Channel extends keyof ChromeMessages>(channel: Channel, argument: ChromeMessages[Channel]): void;
  /** Listens until the answer is called. */
  listen<Channel extends keyof ChromePushes>(
    channel: Channel,
    listener: (payload: ChromePushes[Channel]) => void,
  ): () => void;
}
