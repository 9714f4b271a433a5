import type { RememberedTexts } from "../common/preferences.ts";
import { createBridgeObject } from "./bridge-object.ts";
import { type Connection, connect } from "./connection.ts";
import type { StudioBridge } from "./contracts.ts";

/** Imported before everything else in the window: publishes the bridge, and beside it the socket itself for the
 *  menus and dialogs that the desktop layer has drawn in the window. */

declare global {
  interface Window {
    studioBridge?: StudioBridge;
    desktopChrome?: Connection;
    /** Written into the page before any module runs. */
    studioSettings?: PageSettings;
  }
}

/** What the window needs to reach the hosted backend by itself, and what it remembered before. */
export interface PageSettings {
  BACKEND_URL: string;
  BACKEND_PUBLISHABLE_KEY: string;
  SITE_URL: string;
  /** Stand-ins play the services: nothing is charged. */
  isRehearsal?: boolean;
  remembered?: RememberedTexts;
}

const connection = connect(new WebSocket(`ws://${location.host}/bridge`));
window.desktopChrome = connection;
window.studioBridge = createBridgeObject(connection);
