import type { DesktopWindow } from "../../desktop/desktop.ts";
import type { Studio } from "../studio.ts";
import type { DeepLinks } from "./deep-links.ts";
import { mayLeaveWindow } from "./leaving.ts";
import { showContextMenu } from "./spelling-menu.ts";

/** Opens the studio's one window. */
export async function createMainWindow(studio: Studio, deepLinks: DeepLinks): Promise<DesktopWindow> {
  const window = await studio.desktop.createWindow({
    width: 1440,
    height: 900,
    minWidth: 1440,
    minHeight: 900,
    backgroundColor: "#1A1A2E",
    title: "Untitled — Quillo Zurere",
    openDevTools: studio.isDevelopment,
    mayLeave: (window, reason) => mayLeaveWindow(studio, window, reason),
  });

  window.on("console", ({ level, message, file, line }) => {
    if (level === "warn") console.warn(`[renderer:warn] ${message} (${file}:${line})`);
    if (level === "error") console.error(`[renderer:ERROR] ${message} (${file}:${line})`);
  });
  window.on("crashed", ({ reason, exitCode }) => {
    console.error(`[renderer] PROCESS GONE — reason=${reason} exitCode=${exitCode}`);
  });
  window.on("loadFailed", ({ code, description, url }) => {
    console.error(`[renderer] LOAD FAILED — ${code} ${description} ${url}`);
  });
  window.on("loaded", () => deepLinks.deliverWaiting());
  window.on("contextMenu", showContextMenu);
  return window;
}
