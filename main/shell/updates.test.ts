import { expect, test, vi } from "vitest";
import type { UpdateOffer, Updater } from "../../desktop/desktop.ts";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { buildAppMenuTemplate } from "./application-menu.ts";
import { releaseNotesByVersion } from "./release-notes.ts";
import { pickReleaseNotes, setUpUpdates, updateListeners } from "./updates.ts";

/** A studio whose updater finds the same each time it looks. */
function studioWith(newest: UpdateOffer | null | Error, isDevelopment = false) {
  const studio = Object.assign(createTestStudio(), { isDevelopment });
  const tell: Partial<Record<keyof Updater, (update?: unknown) => void>> = {};
  const hears = (event: keyof Updater) => (listener: unknown) => {
    tell[event] = listener as () => void;
  };
  const updater: Updater = {
    check: vi.fn(async () => {
      if (newest instanceof Error) throw newest;
      if (newest) setTimeout(() => tell.onDownloaded?.(newest));
      return newest;
    }),
    quitAndInstall: vi.fn(async () => {}),
    onDownloaded: hears("onDownloaded"),
    onError: hears("onError"),
  };
  Object.assign(studio.desktop, { updater });
  setUpUpdates(studio);
  return { studio, updater, ...updateListeners(studio) };
}

test("the window hears of an update on its way and of one that is ready, in the same words", async () => {
  const { studio } = studioWith({ version: "9.0.0", releaseNotes: "Faster renders" });
  const payload = { version: "9.0.0", notes: ["Faster renders"] };
  await expect
    .poll(() => studio.desktop.pushed)
    .toEqual([
      { channel: "updater:update-available", payload },
      { channel: "updater:update-downloaded", payload },
    ]);
});

test("an update that waits because the studio has more to do is offered again", async () => {
  const { studio, ...listeners } = studioWith({ version: "9.0.0" });
  const ready = () => studio.desktop.pushed.filter(({ channel }) => channel === "updater:update-downloaded");
  await expect.poll(ready).toHaveLength(1);
  await listeners["updater:install"]();
  await expect.poll(ready).toHaveLength(2);
});

const checkInMenu = ({ studio }: ReturnType<typeof studioWith>) => {
  const help = buildAppMenuTemplate(studio, []).at(-1)?.submenu;
  help?.find(({ label }) => label === "Check for Updates...")?.click?.();
};

test("whoever asks hears that there is nothing new, and in the menu also of a failure", async () => {
  const current = studioWith(null);
  current["updater:check"]();
  checkInMenu(current);
  const none = { channel: "updater:no-update", payload: undefined };
  await expect.poll(() => current.studio.desktop.pushed).toEqual([none, none, none]);
  expect(current.studio.desktop.dialogs).toMatchObject([{ message: "You're on the latest version." }]);

  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const offline = studioWith(new Error("no network"));
  offline["updater:check"]();
  checkInMenu(offline);
  await expect
    .poll(() => log.mock.calls)
    .toEqual([
      ["[updater] manual check failed:", "no network"],
      ["[updater] menu check failed:", "no network"],
      ["[updater] checkForUpdates failed:", "no network"],
    ]);
  expect(offline.studio.desktop.pushed).toEqual([]);
  expect(offline.studio.desktop.dialogs).toMatchObject([{ type: "warning" }]);
  log.mockRestore();
});

test("nothing is looked for while the program is being developed", async () => {
  const studio = studioWith(null, true);
  studio["updater:check"]();
  checkInMenu(studio);
  await new Promise((resolve) => setTimeout(resolve));
  expect(studio.updater.check).not.toHaveBeenCalled();
});

test("our own notes are shown whole, the feed's without markup and up to eight lines", () => {
  const twelve = Array.from({ length: 12 }, (_, at) => ({ note: `${at}` }));
  const cases: [UpdateOffer, readonly string[]][] = [
    [{ version: "0.1.25", releaseNotes: "Something else" }, releaseNotesByVersion["0.1.25"]!],
    [
      { version: "9.0.0", releaseNotes: "<p>- Faster renders</p>\n\n<p> * Fixed crash </p>" },
      ["Faster renders", "Fixed crash"],
    ],
    [{ version: "9.0.0", releaseNotes: twelve }, ["0", "1", "2", "3", "4", "5", "6", "7"]],
    [{ version: "9.0.0", releaseNotes: [{ note: "• One" }, {}] }, ["One"]],
    [{ version: "9.0.0", releaseNotes: null }, []],
  ];
  for (const [offer, notes] of cases) expect(pickReleaseNotes(offer)).toEqual(notes);
  expect(releaseNotesByVersion["0.1.25"]).toHaveLength(10);
});
