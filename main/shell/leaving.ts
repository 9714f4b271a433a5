import { messageOf } from "../../common/result.ts";
import type { DesktopWindow } from "../../desktop/desktop.ts";
import type { Studio } from "../studio.ts";

const longestSave = 5000;

/** Before the window closes or reloads, what is on the page is saved. When that fails, the user decides. */
export async function mayLeaveWindow(
  studio: Studio,
  window: DesktopWindow,
  reason: "close" | "reload",
): Promise<boolean> {
  const { saved, error } = await flushProject(studio, window);
  if (saved) return true;
  console.error(
    `[leaving] Could not save before the window ${reason === "close" ? "closed" : "reloaded"}:`,
    error,
  );
  const { response } = await studio.desktop.showMessageBox({
    type: "warning",
    message: "Your latest changes could not be saved.",
    detail: `${error}\n\nStay to save the film under another name, or leave without these changes.`,
    buttons: ["Stay", reason === "close" ? "Close Without Saving" : "Reload Without Saving"],
    defaultId: 0,
    cancelId: 0,
  });
  return response === 1;
}

/** The window publishes `flushProject` once it holds a film; before that there is nothing to save. */
async function flushProject(
  studio: Studio,
  window: DesktopWindow,
): Promise<{ saved: boolean; error?: string }> {
  const tooLate = studio.clock.sleep(longestSave).then(() => ({
    saved: false,
    error: "Saving took longer than five seconds.",
  }));
  const answer = window
    .call("flushProject")
    .then((outcome) => (outcome as { saved: boolean; error?: string } | undefined) ?? { saved: true })
    .catch((error) => ({ saved: false, error: messageOf(error) }));
  return Promise.race([answer, tooLate]);
}
