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
    { accelerator, payload }: { accelerator?: string; payload?: PayloadOf<Channel> } = {},
  ): MenuItem {
    return { label, accelerator, click: () => sendToFocusedWindow(studio, channel, payload) };
  }

  const recent = recentProjects.map((path) =>
    sends(projectNameOf(path), "menu:openRecentProject", { payload: path }),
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
        sends("New Project", "menu:new", { accelerator: "CmdOrCtrl+N" }),
        sends("Open Project", "menu:open", { accelerator: "CmdOrCtrl+O" }),
        {
          label: "Open Recent",
          submenu: recent.length > 0 ? recent : [{ label: "No Recent Projects", enabled: false }],
        },
        sends("Close Project", "menu:close", { accelerator: "CmdOrCtrl+W" }),
        separator,
        sends("Import Script…", "menu:import", { accelerator: "CmdOrCtrl+Shift+I" }),
        separator,
        sends("Save", "menu:save", { accelerator: "CmdOrCtrl+S" }),
        sends("Save As...", "menu:saveAs", { accelerator: "CmdOrCtrl+Shift+S" }),
        sends("Restore from Autosave...", "menu:restoreBackup", { accelerator: "CmdOrCtrl+Shift+B" }),
        sends("Clean Up Project...", "menu:cleanUp"),
        sends("Print Script", "menu:printScript", { accelerator: "CmdOrCtrl+P" }),
        separator,
        logs("Export"),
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
        logs("Toggle Left Panel"),
        logs("Toggle Right Panel"),
        logs("Toggle Take Panel"),
        separator,
        logs("Script Mode"),
        logs("Storyboard Mode"),
        logs("Continuity Checker"),
        separator,
        role("reload"),
        role("forceReload"),
        role("toggleDevTools"),
      ],
    },
    {
      label: "Script",
      submenu: [...elementItems, separator, logs("Lock Draft", "CmdOrCtrl+Shift+L"), logs("Compare Drafts")],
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

const separator: MenuItem = { type: "separator" };
const role = (role: MenuRole): MenuItem => ({ role });

/** A command that has no work of its own yet. Its keys do no harm: the menu hears them only when the page, above
 *  all the script editor, had no use for them. */
const logs = (label: string, accelerator?: string): MenuItem => ({
  label,
  accelerator,
  click: () => console.log(label),
});

/** The script editor has these keys, and what they do is the same in both places. */
const elementItems = (Object.keys(elementLabels) as ElementType[])
  .filter((type) => type !== "general")
  .map((type) => logs(elementLabels[type], `CmdOrCtrl+${elementDigits[type]}`));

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
