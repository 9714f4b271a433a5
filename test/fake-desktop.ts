import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { onTestFinished } from "vitest";
import type { MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from "../common/chrome.ts";
import type { ProjectAddress } from "../common/project.ts";
import type { Desktop, DesktopWindow, MenuItem } from "../desktop/desktop.ts";
import type { PageRequest } from "../main/handlers.ts";
import { updateWindowTitle } from "../main/shell/window-title.ts";
import { type Clock, createStudio, type Studio, studioFolders } from "../main/studio.ts";

/** A machine without a screen: dialogs are answered from a list, and all it was asked to do is written down. */
export interface FakeDesktop extends Desktop {
  /** What the user will answer to the coming dialogs: a path, several paths, or the position of a button.
   *  A dialog that finds no answer is dismissed. */
  readonly answers: (string | string[] | number)[];
  readonly dialogs: (OpenDialogOptions | SaveDialogOptions | MessageBoxOptions)[];
  /** Every event pushed to any window, oldest first. */
  readonly pushed: { channel: string; payload?: unknown }[];
  /** What was pushed with the events of one channel. */
  told(channel: string): unknown[];
  /** Titles given to the window, oldest first. */
  readonly titles: string[];
  readonly notices: { title: string; body: string; onClick?: () => void }[];
  readonly openedUrls: string[];
  readonly revealedFiles: string[];
  /** How many jobs keep the machine awake right now. */
  jobsAwake: number;
  menu: MenuItem[];
  /** The open windows; empty the list to test what happens without one. */
  readonly openWindows: DesktopWindow[];
}

export interface TestStudio extends Studio {
  readonly desktop: FakeDesktop;
  readonly clock: TestClock;
  /** What a handler takes as its second argument; its pushes land in `desktop.pushed`. */
  page(about?: ProjectAddress): PageRequest;
  /** Removes the home folder. Happens by itself at the end of the test that made the studio. */
  remove(): void;
}

/** Stands still until it is moved; sleeping moves it. */
export interface TestClock extends Clock {
  advance(ms: number): void;
}

/** A studio in a temporary home, with one window. */
export function createTestStudio({
  env = {},
  now = new Date(2026, 2, 14, 15, 9, 26).getTime(),
  home = fs.mkdtempSync(path.join(os.tmpdir(), "studio-")),
}: {
  env?: Record<string, string | undefined>;
  now?: number;
  home?: string;
} = {}): TestStudio {
  const desktop = fakeDesktop();
  const clock = testClock(now);
  const remove = () => fs.rmSync(home, { recursive: true, force: true });
  removeAfterTest(remove);
  const studio = createStudio(desktop, { folders: studioFolders(home), clock, env });
  studio.onFilmChange = () => updateWindowTitle(studio);
  return Object.assign(studio, {
    desktop,
    clock,
    remove,
    page: (about?: ProjectAddress): PageRequest => ({
      about,
      push: (channel, payload) => desktop.pushed.push({ channel, payload }),
    }),
  });
}

function testClock(now: number): TestClock {
  return {
    now: () => now,
    sleep: async (ms) => {
      now += ms;
    },
    advance: (ms) => {
      now += ms;
    },
  };
}

function fakeDesktop(): FakeDesktop {
  const secrets = new Map<string, string>();
  const desktop: FakeDesktop = {
    answers: [],
    dialogs: [],
    pushed: [],
    told: (channel) =>
      desktop.pushed.filter((event) => event.channel === channel).map(({ payload }) => payload),
    titles: [],
    notices: [],
    openedUrls: [],
    revealedFiles: [],
    jobsAwake: 0,
    menu: [],
    openWindows: [],

    headless: true,
    requestSingleInstanceLock: async () => true,
    on: () => {},
    serve: () => {},
    quit: async () => {},
    isQuitting: false,
    exit: () => {},
    async createWindow() {
      const window = fakeWindow(desktop);
      desktop.openWindows.push(window);
      return window;
    },
    windows: () => desktop.openWindows,
    focusedWindow: () => desktop.openWindows[0] ?? null,
    setApplicationMenu: (menu) => {
      desktop.menu = menu;
    },
    async showOpenDialog(options) {
      desktop.dialogs.push(options);
      const answer = desktop.answers.shift();
      return { canceled: answer === undefined, filePaths: [answer ?? []].flat().map(String) };
    },
    async showSaveDialog(options) {
      desktop.dialogs.push(options);
      const answer = desktop.answers.shift();
      return answer === undefined ? { canceled: true } : { canceled: false, filePath: String(answer) };
    },
    async showMessageBox(options) {
      desktop.dialogs.push(options);
      return { response: Number(desktop.answers.shift() ?? options.cancelId ?? 0) };
    },
    notify: (notice) => desktop.notices.push(notice),
    stayAwake() {
      desktop.jobsAwake++;
      return () => desktop.jobsAwake--;
    },
    secrets: {
      read: async (name) => secrets.get(name) ?? null,
      write: async (name, secret) => void secrets.set(name, secret),
      remove: async (name) => void secrets.delete(name),
    },
    openUrl: async (url) => void desktop.openedUrls.push(url),
    revealFile: async (file) => void desktop.revealedFiles.push(file),
    registerUrlSchemes: async () => {},
    updater: {
      check: async () => null,
      quitAndInstall: async () => {},
      onDownloaded: () => {},
      onError: () => {},
    },
  };
  desktop.openWindows.push(fakeWindow(desktop));
  return desktop;
}

function fakeWindow(desktop: FakeDesktop): DesktopWindow {
  return {
    isDestroyed: false,
    isLoading: false,
    setTitle: (title) => desktop.titles.push(title),
    show: () => {},
    close: async () => true,
    reload: async () => true,
    push: (channel, payload) => desktop.pushed.push({ channel, payload }),
    call: async () => undefined,
    on: () => {},
  };
}

function removeAfterTest(remove: () => void): void {
  try {
    onTestFinished(remove);
  } catch {
    // Made outside a test, in a benchmark or a child process: whoever made it removes it.
  }
}
