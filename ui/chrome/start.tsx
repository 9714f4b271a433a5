import { createRoot } from "react-dom/client";
import type { Connection } from "../../bridge/connection.ts";
import { Chrome } from "./chrome.tsx";
import type { DesktopLine } from "./desktop.ts";

/** Lets the desktop layer draw its menus and dialogs in this window. They live beside the studio's own screens, so
 *  that they work whatever those show. */
export function startChrome(connection: Connection): void {
  const host = document.createElement("div");
  document.body.append(host);
  createRoot(host).render(<Chrome desktop={connection as DesktopLine} />);
}
