import type { EventChannel } from "../../bridge/catalogue.ts";
import type { PayloadOf } from "../../bridge/contracts.ts";
import { activeChallenges } from "../../common/challenges.ts";
import type { MenuRole } from "../../common/chrome.ts";
import { projectNameOf } from "../../common/project.ts";
import { messageOf } from "../../common/result.ts";
import type { ElementType } from "../../common/screenplay/document.ts";
import { elementDigits, elementLabels } from "../../common/screenplay/element-types.ts";
import { tutorials } from "../../common/tutorials.ts";
import type { MenuItem } from "../../desktop/desktop.ts";
import { onRecentProjectsChanged, readRecentProjects } from "../storage/preferences.ts";
import type { Studio } from "../studio.ts";
import { checkForUpdates } from "./updates.ts";

/** Shows the program's menu, and lists the recent films in it as they change. */
export function installApplicationMenu(studio: Studio): void {
  const show = (recentProjects: string[]) =>
    studio.desktop.setApplicationMenu(buildAppMenuTemplate(studio, recentProjects));
  onRecentProjectsChanged(show);
  show(readRecentProjects(studio));
}

export function buildAppMenuTemplate(studio: Studio, recentProjects: readonly string[]): MenuItem[] {
  /** Lets the window carry out the command. */
  function sends<Channel extends EventChannel>(
    label: string,
    channel: Channel,
    { payload, ...item }: Partial<MenuItem> & { payload?: PayloadOf<Channel> } = {},
  ): MenuItem {
    return { label, ...item, click: () => sendToFocusedWindow(studio, channel, payload) };
  }

  const recent = recentProjects.map((path) =>
    sends(projectNameOf(path), "menu:openRecentProject", { payload: path, restsUnderDialogs }),
  );

  return [
    {
      label: "Quillo Zurere",
      submenu: [
        role("about"),
        separator,
        role("services"),
        separator,
        role("hide"),
        role("hideOthers"),
        role("unhide"),
        separator,
        role("quit"),
      ],
    },
    {
      label: "File",
      submenu: [
        sends("New Project", "menu:new", { accelerator: "CmdOrCtrl+N", restsUnderDialogs }),
        sends("Open Project", "menu:open", { accelerator: "CmdOrCtrl+O", restsUnderDialogs }),
        {
          label: "Open Recent",
          submenu: recent.length > 0 ? recent : [{ label: "No Recent Projects", enabled: false }],
        },
        sends("Close Project", "menu:close", { accelerator: "CmdOrCtrl+W", restsUnderDialogs }),
        separator,
        sends("Import Script…", "menu:import", { accelerator: "CmdOrCtrl+Shift+I", restsUnderDialogs }),
        separator,
        sends("Save", "menu:save", { accelerator: "CmdOrCtrl+S" }),
        sends("Save As...", "menu:saveAs", { accelerator: "CmdOrCtrl+Shift+S" }),
        sends("Restore from Autosave...", "menu:restoreBackup", {
          accelerator: "CmdOrCtrl+Shift+B",
          restsUnderDialogs,
        }),
        sends("Clean Up Project...", "menu:cleanUp"),
        sends("Print Script", "menu:printScript", { accelerator: "CmdOrCtrl+P" }),
        separator,
        exportItem,
        separator,
        role("quit"),
      ],
    },
    {
      label: "Edit",
      submenu: [
        { label: "Undo", accelerator: "CmdOrCtrl+Z", role: "undo" },
        { label: "Redo", accelerator: "CmdOrCtrl+Shift+Z", role: "redo" },
        separator,
        role("cut"),
        role("copy"),
        role("paste"),
      ],
    },
    {
      label: "View",
      submenu: [
        later("Toggle Left Panel"),
        later("Toggle Right Panel"),
        later("Toggle Take Panel"),
        separator,
        later("Script Mode"),
        later("Storyboard Mode"),
        later("Continuity Checker"),
        separator,
        role("reload"),
        role("forceReload"),
        role("toggleDevTools"),
      ],
    },
    {
      label: "Script",
      submenu: [
        ...elementItems,
        separator,
        later("Lock Draft", "CmdOrCtrl+Shift+L"),
        later("Compare Drafts"),
      ],
    },
    { label: "Window", submenu: [role("minimize"), role("zoom"), separator, role("front")] },
    {
      label: "Tutorial",
      submenu: tutorials.map(({ id, title }) => sends(`🎬 ${title}`, "menu:tutorial", { payload: id })),
    },
    {
      label: "Challenges",
      submenu: activeChallenges.map(({ id, difficulty, challengeNumber, title }) =>
        sends(`${difficulty} Challenge ${challengeNumber} — ${title}`, "menu:challenge", { payload: id }),
      ),
    },
    {
      label: "Help",
      submenu: [
        { label: "Learn More", click: () => openWebsite(studio) },
        separator,
        { label: "Check for Updates...", click: () => checkForUpdates(studio, "menu check") },
      ],
    },
  ];
}

/** They change or replace the film, which an open dialog is about. */
const restsUnderDialogs = true;

const separator: MenuItem = { type: "separator" };
const role = (role: MenuRole): MenuItem => ({ role });

/** A command that has no work yet. */
const later = (label: string, accelerator?: string): MenuItem => ({ label, accelerator, enabled: false });

/** The cut has these keys. */
const exportItem: MenuItem = { label: "Export", accelerator: "CmdOrCtrl+E", restsUnderDialogs };

/** The script page has these. */
const elementItems = (Object.keys(elementLabels) as ElementType[])
  .filter((type) => type !== "general")
  .map((type): MenuItem => ({ label: elementLabels[type], accelerator: `CmdOrCtrl+${elementDigits[type]}` }));

/** A command chosen while another program is in front is dropped. */
function sendToFocusedWindow<Channel extends EventChannel>(
  studio: Studio,
  channel: Channel,
  payload?: PayloadOf<Channel>,
): void {
  studio.desktop.focusedWindow()?.push(channel, payload);
}

async function openWebsite({ desktop, env }: Studio): Promise<void> {
  try {
    await desktop.openUrl(env.SITE_URL ?? "");
  } catch (error) {
    console.error("[menu] Could not open the website:", messageOf(error));
  }
}
