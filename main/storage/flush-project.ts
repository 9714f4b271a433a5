import { messageOf } from "../../common/result.ts";
import type { DesktopWindow } from "../../desktop/desktop.ts";

export interface Flushed {
  saved: boolean;
  error?: string;
  needsPlace?: true;
}

/** Has the window save what is not on disk yet. It publishes `flushProject` when it loads; a page without it has
 *  nothing to save. */
export async function flushProject(window: DesktopWindow, options: { mayAsk: boolean }): Promise<Flushed> {
  try {
    return ((await window.call("flushProject", options)) as Flushed | undefined) ?? { saved: true };
  } catch (error) {
    return { saved: false, error: messageOf(error) };
  }
}
