import path from "node:path";
import { type BrowserWindow, openBrowserWindow } from "./browser-window.ts";
import type { Desktop, DesktopEvents, PageCall, PageService } from "./desktop.ts";
import { machineOfPlatform } from "./machine.ts";
import { createChrome, isChromeChannel } from "./menus-and-dialogs.ts";
import type { PageServerOptions } from "./page-server.ts";
import { runRole } from "./roles.ts";
import { openSecretStore } from "./secrets.ts";
import { requestSingleInstanceLock } from "./single-instance.ts";
import { openUpdater, type UpdaterOptions } from "./updater.ts";
import { installLauncher } from "./url-schemes.ts";

export interface DesktopOptions {
  /** The program's name as the user reads it. */
  name: string;
  /** Its name in files and in the system's stores. */
  id: string;
  version: string;
  home: string;
  /** The application-data folder. */
  folder: string;
  /** Offered by the file dialogs beside the user's own folders; the first one is where they begin. */
  places: () => readonly { name: string; path: string }[];
  headless: boolean;
  debugPort?: number;
  /** How another start of the program is made. */
  command: string[];
  programFolder: string;
  icon: string;
  /** This start's arguments, handed over when another instance runs. */
  args: string[];
  page: Pick<PageServerOptions, "folder" | "isBuilt" | "devServer" | "settings">;
  updates: UpdaterOptions;
}

export function openDesktop(options: DesktopOptions): Desktop {
  const machine = machineOfPlatform(options.name, options.headless);
  const listeners = new Map<string, ((detail: never) => void)[]>();
  const windows: BrowserWindow[] = [];
  let hasOpened = false;
  let isOpening = false;
  let isQuitting = false;
  /** What pages have asked for, and what keeps the machine awake: it goes on when the window closes. */
  let works = 0;

  let serve: (service: PageService) => void = () => {};
  const service = new Promise<PageService>((resolve) => {
    serve = resolve;
  });

  function emit<Event extends keyof DesktopEvents>(event: Event, detail: DesktopEvents[Event]): void {
    for (const listener of listeners.get(event) ?? []) (listener as (detail: unknown) => void)(detail);
  }
  machine.watchSleep((event) => emit(event, undefined));

  const chrome = createChrome({
    home: options.home,
    folder: options.folder,
    places: options.places,
    window: () => windows.find((window) => window.hasFocus) ?? windows[0],
    runRole(role, window) {
      runRole(role, window, desktop, options).catch((error) =>
        console.error(`[menu] ${role}:`, error.message),
      );
    },
    onContextMenu: (request, window) => window.emit("contextMenu", request),
  });

  const updater = openUpdater({ ...options, ...options.updates, quit: () => desktop.quit() });

  const desktop: Desktop = {
    headless: options.headless,
    requestSingleInstanceLock: () =>
      requestSingleInstanceLock(options.folder, options.args, {
        isLeaving() {
          // On a Mac the program stays when its window closes. With nothing left to do it gives way to the next start,
          // which may bring other settings. A downloaded update has to wait: it would replace that one's files.
          const isIdle = hasOpened && windows.length === 0 && !isOpening && works === 0;
          if (isIdle) setImmediate(() => process.exit(0));
          return isIdle || isQuitting || windows.some((window) => window.isDestroyed);
        },
        secondInstance(args) {
          if (windows.length === 0 && !isOpening) emit("activate", undefined);
          emit("second-instance", args);
        },
      }),
    on(event, listener) {
      listeners.set(event, [...(listeners.get(event) ?? []), listener]);
    },
    serve: (given) => serve(given),

    get isQuitting() {
      return isQuitting;
    },
    async quit() {
      if (isQuitting) return;
      isQuitting = true;
      for (const window of [...windows]) {
        if (await window.close()) continue;
        isQuitting = false;
        return;
      }
      await updater.finish();
      process.exit(0);
    },
    exit: (code) => process.exit(code),

    async createWindow(windowOptions) {
      hasOpened = true;
      isOpening = true;
      const window = await openBrowserWindow({
        ...windowOptions,
        headless: options.headless,
        debugPort: options.debugPort,
        profileFolder: path.join(options.folder, "window"),
        page: { ...options.page, file: async (request) => (await service).file(request) },
        async request(call: PageCall) {
          if (isChromeChannel(call.channel)) return chrome.request(call);
          works++;
          try {
            return await (await service).request(call);
          } finally {
            works--;
          }
        },
        message: async (call: PageCall) =>
          isChromeChannel(call.channel) ? chrome.message(call) : (await service).message(call),
      }).finally(() => {
        isOpening = false;
      });
      windows.push(window);
      window.on("closed", ({ hasCrashed }) => {
        windows.splice(windows.indexOf(window), 1);
        if (windows.length > 0 || isQuitting) return;
        emit(hasCrashed ? "window-lost" : "window-all-closed", undefined);
      });
      return window;
    },
    windows: () => [...windows],
    focusedWindow: () => windows.find((window) => window.hasFocus) ?? null,

    setApplicationMenu: chrome.setApplicationMenu,
    showOpenDialog: chrome.showOpenDialog,
    showSaveDialog: chrome.showSaveDialog,
    showMessageBox: chrome.showMessageBox,

    notify: machine.notify,
    stayAwake(what) {
      works++;
      const mayRest = machine.stayAwake(what);
      return () => {
        works--;
        mayRest();
      };
    },
    openUrl: machine.openUrl,
    revealFile: machine.revealFile,
    secrets: openSecretStore(options.name, options.folder, options.headless),

    async registerUrlSchemes(schemes) {
      if (options.headless) return;
      installLauncher({
        name: options.name,
        id: options.id,
        command: options.command,
        folder: options.programFolder,
        starter: path.join(options.folder, "start.sh"),
        icon: options.icon,
        schemes,
      });
    },
    updater,
  };
  return desktop;
}
