import fs from "node:fs";
import path from "node:path";
import puppeteer, { type Browser, type CDPSession, type Page } from "puppeteer-core";
import type { WebSocket } from "ws";
import { type Frame, packFrame, unpackFrame } from "../common/wire.ts";
import type { DesktopWindow, PageCall, WindowEvents, WindowOptions } from "./desktop.ts";
import { findChromium } from "./find-chromium.ts";
import {
  type PageServer,
  type PageServerOptions,
  pageHost,
  pageOrigin,
  startPageServer,
} from "./page-server.ts";

export interface BrowserWindowOptions extends WindowOptions {
  headless: boolean;
  /** The browser's own folder; it writes lock files of its own into it. */
  profileFolder: string;
  debugPort?: number;
  page: Pick<PageServerOptions, "folder" | "devServer" | "settings" | "file">;
  request(call: PageCall): Promise<unknown>;
  message(call: PageCall): void;
}

/** A window as the desktop layer itself uses it. */
export interface BrowserWindow extends DesktopWindow {
  readonly page: Page;
  readonly session: CDPSession;
  readonly hasFocus: boolean;
  emit<Event extends keyof WindowEvents>(event: Event, detail: WindowEvents[Event]): void;
}

/** Opens the machine's Chromium as one window of ours: no tabs, no address bar, every key for the page. */
export async function openBrowserWindow(options: BrowserWindowOptions): Promise<BrowserWindow> {
  const listeners: { [Event in keyof WindowEvents]?: ((detail: never) => void)[] } = {};
  const emit = <Event extends keyof WindowEvents>(event: Event, detail: WindowEvents[Event]) => {
    for (const listener of listeners[event] ?? [])
      (listener as (detail: WindowEvents[Event]) => void)(detail);
  };
  const state = {
    title: options.title,
    socket: null as WebSocket | null,
    isDestroyed: false,
    hasLoaded: false,
    isMinimized: false,
    hasFocus: true,
    /** A question whether the window may go is out; the browser's own one waits for its answer. */
    leaving: null as Promise<boolean> | null,
    mayLeave: false,
    isReloading: false,
  };

  const server = await startPageServer({
    ...options.page,
    title: () => state.title,
    backgroundColor: () => options.backgroundColor,
    connected(socket) {
      state.socket = socket;
      socket.on("message", (bytes: Buffer) => receive(socket, unpackFrame(bytes)));
      socket.on("error", () => {});
      socket.on("close", () => {
        if (state.socket === socket) state.socket = null;
      });
      reportLoaded();
    },
  });

  const browser = await launch(options, server);
  const page = (await browser.pages())[0] as Page;
  const session = await page.createCDPSession();
  // Without an answer to "may I leave?" the page would be gone before its words are saved.
  await page.evaluateOnNewDocument(() => {
    addEventListener("beforeunload", (event) => event.preventDefault());
  });
  await session.send("Page.enable");
  await session.send("Network.setCookie", {
    ...server.cookie,
    url: pageOrigin,
    httpOnly: true,
    sameSite: "Strict",
  });

  let documentLoaded = false;
  function reportLoaded(): void {
    if (state.hasLoaded || !documentLoaded || !state.socket) return;
    state.hasLoaded = true;
    emit("loaded", undefined);
  }

  function send(socket: WebSocket, frame: Frame): void {
    try {
      socket.send(packFrame(frame));
    } catch (error) {
      console.error("[window] Could not answer the page:", error instanceof Error ? error.message : error);
    }
  }

  function receive(socket: WebSocket, frame: Frame): void {
    if (frame.kind === "message") {
      options.message({ channel: frame.channel, argument: frame.argument, about: undefined, window });
    } else if (frame.kind === "request") {
      const { id, channel, argument, about } = frame;
      options.request({ channel, argument, about, window }).then(
        (value) => send(socket, { kind: "reply", id, value }),
        (error) => send(socket, { kind: "rejection", id, message: error?.message ?? String(error) }),
      );
    }
  }

  page.on("load", () => {
    if (!page.url().startsWith(pageOrigin)) return;
    documentLoaded = true;
    reportLoaded();
  });
  session.on("Page.frameStartedNavigating", (event) => {
    state.isReloading = event.navigationType.startsWith("reload");
  });
  session.on("Page.frameNavigated", ({ frame }) => {
    if (frame.parentId) return;
    documentLoaded = false;
    state.hasLoaded = false;
    state.mayLeave = false;
    if (frame.unreachableUrl) {
      emit("loadFailed", {
        code: -1,
        description: "The page could not be reached",
        url: frame.unreachableUrl,
      });
    }
  });
  page.on("dialog", async (dialog) => {
    if (dialog.type() !== "beforeunload") {
      await dialog.dismiss();
    } else if (state.mayLeave) {
      await dialog.accept();
    } else {
      const wasReload = state.isReloading;
      await dialog.dismiss();
      if (wasReload) await window.reload();
      else await window.close();
    }
  });
  page.on("console", (message) => {
    const level = message.type() === "warn" ? "warn" : message.type() === "error" ? "error" : "log";
    const { url = "", lineNumber = 0 } = message.location();
    emit("console", { level, message: message.text(), file: path.posix.basename(url), line: lineNumber + 1 });
  });
  page.on("pageerror", (error) => {
    const message = error instanceof Error ? (error.stack ?? error.message) : String(error);
    emit("console", { level: "error", message, file: "", line: 0 });
  });
  session.on("Inspector.targetCrashed", () => emit("crashed", { reason: "crashed", exitCode: 1 }));
  session.on("Page.frameResized", () => keepMinimumSize());

  let ended: Promise<void> | undefined;
  const gone = () => {
    if (state.isDestroyed) return;
    state.isDestroyed = true;
    server.close();
    // Only when the browser has ended is on disk what the page has just put into its local storage.
    ended = browser
      .close()
      .catch(() => {})
      .then(() => emit("closed", undefined));
  };
  page.on("close", gone);
  browser.on("disconnected", gone);

  async function bounds(change?: { width?: number; height?: number; windowState?: "normal" | "minimized" }) {
    const { windowId, bounds } = await session.send("Browser.getWindowForTarget");
    if (change) await session.send("Browser.setWindowBounds", { windowId, bounds: change });
    return bounds;
  }

  async function keepMinimumSize(): Promise<void> {
    if (options.headless) return;
    const { width = 0, height = 0, windowState } = await bounds();
    state.isMinimized = windowState === "minimized";
    if (windowState !== "normal" || (width >= options.minWidth && height >= options.minHeight)) return;
    await bounds({ width: Math.max(width, options.minWidth), height: Math.max(height, options.minHeight) });
  }

  /** Asks once, however often the user presses; the answer lets the window go. */
  function askToLeave(reason: "close" | "reload"): Promise<boolean> {
    state.leaving ??= options
      .mayLeave(window, reason)
      .catch(() => true)
      .then((may) => {
        state.mayLeave = may;
        return may;
      })
      .finally(() => {
        state.leaving = null;
      });
    return state.leaving;
  }

  const quietly = (work: Promise<unknown>) => void work.catch(() => {});
  const window: BrowserWindow = {
    page,
    session,
    emit,
    get isDestroyed() {
      return state.isDestroyed;
    },
    get isLoading() {
      return !state.hasLoaded;
    },
    get isMinimized() {
      return state.isMinimized;
    },
    get hasFocus() {
      return state.hasFocus;
    },
    setTitle(title) {
      state.title = title;
      quietly(
        page.evaluate((text) => {
          document.title = text;
        }, title),
      );
    },
    restore: () => quietly(bounds({ windowState: "normal" })),
    show: () => quietly(page.bringToFront()),
    focus: () => quietly(page.bringToFront()),
    async close() {
      if (state.isDestroyed) return true;
      if (!(await askToLeave("close"))) return false;
      await page.close().catch(() => {});
      gone();
      await ended;
      return true;
    },
    async reload() {
      if (!(await askToLeave("reload"))) return false;
      await page.reload({ waitUntil: "load" }).catch(() => {});
      return true;
    },
    push(channel, payload) {
      if (state.socket) send(state.socket, { kind: "push", channel, payload });
    },
    call: (name, ...args) =>
      page.evaluate(
        (name, args) =>
          (globalThis as unknown as Record<string, (...args: unknown[]) => unknown>)[name]?.(...args),
        name,
        args,
      ),
    on(event, listener) {
      const ofEvent = (listeners[event] ?? []) as ((detail: never) => void)[];
      ofEvent.push(listener);
      (listeners as Record<string, unknown>)[event] = ofEvent;
    },
  };

  await page.exposeFunction("reportWindowFocus", (hasFocus: boolean) => {
    state.hasFocus = hasFocus;
  });
  await page.evaluateOnNewDocument(() => {
    const report = () =>
      (window as unknown as { reportWindowFocus(focus: boolean): void }).reportWindowFocus(
        document.hasFocus(),
      );
    addEventListener("focus", report);
    addEventListener("blur", () => setTimeout(report));
  });
  // The first page came without the cookie and was empty.
  await session.send("Page.navigate", { url: `${pageOrigin}/` });
  return window;
}

function launch(options: BrowserWindowOptions, server: PageServer): Promise<Browser> {
  fs.mkdirSync(options.profileFolder, { recursive: true });
  return puppeteer.launch({
    executablePath: findChromium(),
    headless: options.headless,
    pipe: true,
    defaultViewport: null,
    // A function called in the page may wait for the user.
    protocolTimeout: 0,
    userDataDir: options.profileFolder,
    devtools: options.openDevTools,
    // The studio decides itself when the browser ends.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    // With its own empty page Chromium would open an ordinary browser window.
    ignoreDefaultArgs: ["about:blank", "--enable-automation"],
    args: [
      `--app=${pageOrigin}/`,
      `--host-resolver-rules=MAP ${pageHost} 127.0.0.1:${server.port}`,
      `--window-size=${options.width},${options.height}`,
      "--autoplay-policy=no-user-gesture-required",
      "--disable-background-timer-throttling",
      "--disable-backgrounding-occluded-windows",
      "--disable-renderer-backgrounding",
      "--disable-background-networking",
      "--disable-component-update",
      "--disable-domain-reliability",
      "--disable-sync",
      "--no-default-browser-check",
      "--no-first-run",
      "--no-pings",
      "--password-store=basic",
      ...(options.debugPort !== undefined ? [`--remote-debugging-port=${options.debugPort}`] : []),
      // Chromium refuses to run its sandbox as root; nobody but a build machine is root.
      ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
    ],
  });
}
