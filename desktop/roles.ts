import type { MenuRole } from "../common/chrome.ts";
import type { BrowserWindow } from "./browser-window.ts";
import type { Desktop } from "./desktop.ts";

/** Carries out the standard commands that a page can't do by itself. */
export async function runRole(
  role: MenuRole,
  window: BrowserWindow,
  desktop: Desktop,
  program: { name: string; version: string },
): Promise<void> {
  switch (role) {
    case "about":
      await desktop.showMessageBox({
        type: "info",
        message: program.name,
        detail: `Version ${program.version}`,
      });
      break;
    case "quit":
      await desktop.quit();
      break;
    case "close":
      await window.close();
      break;
    case "reload":
    case "forceReload":
      await window.reload();
      break;
    case "toggleDevTools":
      await window.page.openDevTools();
      break;
    case "minimize":
      await setState(window, "minimized");
      break;
    case "zoom":
      await setState(window, "maximized");
      break;
    case "togglefullscreen":
      await setState(window, "fullscreen");
      break;
    case "front":
      for (const other of desktop.windows()) other.show();
      break;
    case "paste":
      await paste(window);
      break;
  }
}

/** Into the state, or back to normal from it. */
async function setState(
  window: BrowserWindow,
  state: "minimized" | "maximized" | "fullscreen",
): Promise<void> {
  const { windowId, bounds } = await window.session.send("Browser.getWindowForTarget");
  const windowState = bounds.windowState === state ? "normal" : state;
  // The browser goes from one special state to another only by way of the normal one.
  if (bounds.windowState !== "normal") {
    await window.session.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "normal" } });
  }
  if (windowState !== "normal") {
    await window.session.send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
  }
}

/** Pages may not read the clipboard; the Paste key may. */
async function paste({ session }: BrowserWindow): Promise<void> {
  await session.send("Input.dispatchKeyEvent", { type: "rawKeyDown", key: "Paste", commands: ["paste"] });
  await session.send("Input.dispatchKeyEvent", { type: "keyUp", key: "Paste" });
}
