import type { MessageBoxOptions } from "./chrome.ts";

/** Asked where a film's latest changes can't be saved, before something happens that loses them. The second button does it
 *  all the same, and says what it does. */
export function askAboutUnsaved(
  reason: string,
  does: "Close" | "Reload" | "Leave" | "Restore",
): MessageBoxOptions {
  return {
    type: "warning",
    message: "Your latest changes could not be saved.",
    detail: `${reason}\n\nStay to save the film under another name, or go on without these changes.`,
    buttons: ["Stay", `${does} Without Saving`],
    defaultId: 0,
    cancelId: 0,
  };
}
