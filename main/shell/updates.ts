import type { MessageBoxOptions } from "../../common/chrome.ts";
import { messageOf } from "../../common/result.ts";
import type { UpdateOffer } from "../../desktop/desktop.ts";
import { pushToFirstWindow } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { releaseNotesByVersion } from "./release-notes.ts";

const beforeFirstCheck = 5000;
const feedLinesShown = 8;

/** Looks for a new version soon after the start, and tells the window what the updater finds. A studio under
 *  development stays as it is. */
export function setUpUpdates(studio: Studio): void {
  if (studio.isDevelopment) return;
  const { updater } = studio.desktop;
  updater.onDownloaded((update) => announce(studio, "updater:update-downloaded", update));
  updater.onError((error) => console.error("[updater]", error.message));
  void studio.clock.sleep(beforeFirstCheck).then(() => checkForUpdates(studio, "checkForUpdates"));
}

/** What it finds reaches the window as an event. Whoever asks in the menu is also told that there is nothing new, and
 *  that nothing could be found out. */
export async function checkForUpdates(
  studio: Studio,
  occasion: "checkForUpdates" | "manual check" | "menu check",
): Promise<void> {
  if (studio.isDevelopment) return;
  const { updater, showMessageBox } = studio.desktop;
  const tell = (options: MessageBoxOptions) => occasion === "menu check" && void showMessageBox(options);
  try {
    const update = await updater.check();
    if (update) return announce(studio, "updater:update-available", update);
    pushToFirstWindow(studio, "updater:no-update");
    tell({ type: "info", message: "You're on the latest version." });
  } catch (error) {
    console.error(`[updater] ${occasion} failed:`, messageOf(error));
    tell({
      type: "warning",
      message: "The studio could not look for updates.",
      detail: "Check your connection and try again.",
    });
  }
}

function announce(
  studio: Studio,
  channel: "updater:update-available" | "updater:update-downloaded",
  update: UpdateOffer,
): void {
  pushToFirstWindow(studio, channel, { version: update.version, notes: pickReleaseNotes(update) });
}

/** What the window asks of the updater. */
export function updateListeners(studio: Studio) {
  return {
    "updater:check": () => void checkForUpdates(studio, "manual check"),
    async "updater:install"() {
      const { updater } = studio.desktop;
      try {
        await updater.quitAndInstall();
        // The studio stays, because something is still being made: the update is announced once more.
        await updater.check();
      } catch (error) {
        console.error("[updater]", messageOf(error));
      }
    },
  };
}

/** Our own words about a version, else the beginning of what the feed says. */
export function pickReleaseNotes({ version, releaseNotes }: UpdateOffer): readonly string[] {
  const own = releaseNotesByVersion[version];
  if (own) return own;
  const text = Array.isArray(releaseNotes)
    ? releaseNotes.map(({ note }) => note ?? "").join("\n")
    : String(releaseNotes ?? "");
  return text
    .replace(/<[^>]*>/g, "")
    .split("\n")
    .map((line) => line.replace(/^[-*•\s]+/, "").trim())
    .filter(Boolean)
    .slice(0, feedLinesShown);
}
