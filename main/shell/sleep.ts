import { broadcastToWindows } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** Tells the window when the machine goes to sleep, so that it saves, and when it is back. */
export function announceSleep(studio: Studio): void {
  let isAsleep = false;
  studio.desktop.on("suspend", () => {
    if (isAsleep) return;
    isAsleep = true;
    console.log("[system] Machine suspending — telling renderer to save project");
    broadcastToWindows(studio, "system:will-sleep");
  });
  studio.desktop.on("resume", () => {
    isAsleep = false;
    console.log("[system] Machine resumed");
    broadcastToWindows(studio, "system:did-wake");
  });
}
