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
  const announce =
    (channel: "updater:update-available" | "updater:update-downloaded") => (update: UpdateOffer) =>
      pushToFirstWindow(studio, channel, { version: update.version, notes: pickReleaseNotes(update) });
  updater.onAvailable(announce("updater:update-available"));
  updater.onDownloaded(announce("updater:update-downloaded"));
  updater.onNone(() => pushToFirstWindow(studio, "updater:no-update"));
  updater.onError((error) => console.error("[updater]", error.message));
  void studio.clock.sleep(beforeFirstCheck).then(() => checkForUpdates(studio, "checkForUpdates"));
}

/** What it finds reaches the window as an event; a failure is only logged. */
export async function checkForUpdates(
  studio: Studio,
  occasion: "checkForUpdates" | "manual check" | "menu check",
): Promise<void> {
  if (studio.isDevelopment) return;
  try {
    await studio.desktop.updater.check();
  } catch (error) {
    console.error(`[updater] ${occasion} failed:`, messageOf(error));
  }
}

/** What the window asks of the updater. */
export function updateListeners(studio: Studio) {
  return {
    "updater:check": () => void checkForUpdates(studio, "manual check"),
    async "updater:install"() {
      try {
        await studio.desktop.updater.quitAndInstall();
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
