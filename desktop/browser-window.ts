import path from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import type { CDPSession, Page } from "puppeteer-core";
import type { WebSocket } from "ws";
import type { Frame } from "../common/wire.ts";
import { startChromium } from "./chromium.ts";
import type { DesktopWindow, PageCall, WindowEvents, WindowOptions } from "./desktop.ts";
import { keepForeignPagesOut } from "./foreign-pages.ts";
import { followLeaving } from "./leaving.ts";
import { type PageServerOptions, pageOrigin, startPageServer } from "./page-server.ts";

export interface BrowserWindowOptions extends WindowOptions {
  headless: boolean;
  profileFolder: string;
  debugPort?: number;
  page: Pick<PageServerOptions, "folder" | "isBuilt" | "devServer" | "settings" | "file">;
  request(call: PageCall): Promise<unknown>;
  message(call: PageCall): void;
}

/** A window as the desktop layer itself uses it. */
export interface BrowserWindow extends DesktopWindow {
  readonly page: Page;
  readonly session: CDPSession;
  /** As its page tells. */
  hasFocus: boolean;
  emit<Event extends keyof WindowEvents>(event: Event, detail: WindowEvents[Event]): void;
}

/** What the page's socket needs is loaded once the browser has been started, which takes a while to come up. */
async function loadMeanwhile() {
  await nextTurn();
  const [wire] = await Promise.all([import("../common/wire.ts"), import("ws")]);
  return wire;
}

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
    isClosing: false,
  };

  const cookieSet = Promise.withResolvers<void>();
  const listening = Promise.withResolvers<void>();
  const server = await startPageServer({
    ...options.page,
    title: () => state.title,
    hasCookie: cookieSet.promise,
    async settings() {
      await listening.promise;
      return await options.page.settings();
    },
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

  const [{ browser, close: closeBrowser }, { packFrame, unpackFrame }] = await Promise.all([
    startChromium({
      ...options,
      port: server.port,
      cookie: server.cookie,
      cookieIsSet: cookieSet.resolve,
    }),
    loadMeanwhile(),
  ]);
  const whole = await browser.target().createCDPSession();
  // Under development its tools are open beside it, and may be there first.
  const target = await browser.waitForTarget(
    (target) => target.type() === "page" && !target.url().startsWith("devtools:"),
  );
  const page = (await target.page()) as Page;
  const session = await page.createCDPSession();

  keepForeignPagesOut(browser, target, session);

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
    // The browser lets a page that nobody has used yet go without a question. A call from here counts as use.
    window.setTitle(state.title);
    reportLoaded();
  });
  const leaving = followLeaving(page, session, {
    mayLeave: (reason) => options.mayLeave(window, reason),
    close: () => window.close(),
    reload: () => window.reload(),
  });
  session.on("Page.frameNavigated", ({ frame }) => {
    if (frame.parentId) return;
    documentLoaded = false;
    state.hasLoaded = false;
    if (frame.unreachableUrl) {
      emit("loadFailed", {
        code: -1,
        description: "The page could not be reached",
        url: frame.unreachableUrl,
      });
    }
  });
  page.on("console", (message) => {
    const level = message.type() === "warn" ? "warn" : message.type() === "error" ? "error" : "log";
    const { url = "", lineNumber = 0 } = message.location();
    const file = path.posix.basename(url.split("?")[0] ?? "");
    emit("console", { level, message: message.text(), file, line: lineNumber + 1 });
  });
  page.on("pageerror", (error) => {
    const message = error instanceof Error ? (error.stack ?? error.message) : String(error);
    emit("console", { level: "error", message, file: "", line: 0 });
  });
  whole.on("Target.targetCrashed", ({ status, errorCode }) => {
    leaving.pageCrashed();
    emit("crashed", { reason: status, exitCode: errorCode });
  });
  session.on("Page.frameResized", () => keepMinimumSize().catch(() => {}));

  let ended: Promise<void> | undefined;
  const gone = () => {
    ended ??= end();
    return ended;
  };
  async function end(): Promise<void> {
    state.isDestroyed = true;
    leaving.pageClosed();
    server.close();
    // Only when the browser has ended is on disk what the page has just put into its local storage.
    const { hasCrashed } = await closeBrowser();
    // Whoever closes a window whose page has crashed could not be asked about what is at work.
    emit("closed", { hasCrashed: hasCrashed || leaving.hasCrashed });
  }
  page.on("close", gone);
  browser.on("disconnected", gone);

  async function bounds(change?: { width?: number; height?: number; windowState?: "normal" | "minimized" }) {
    const { windowId, bounds } = await session.send("Browser.getWindowForTarget");
    if (change) await session.send("Browser.setWindowBounds", { windowId, bounds: change });
    return bounds;
  }

  async function keepMinimumSize(): Promise<void> {
    if (options.headless) return;
    const room = await page.evaluate(() => ({ width: screen.availWidth, height: screen.availHeight }));
    const { width = 0, height = 0, windowState } = await bounds();
    if (windowState !== "normal") return;
    // On a screen with less room the window is as small as it has to be.
    const wanted = {
      width: room.width < options.minWidth ? width : Math.max(width, options.minWidth),
      height: room.height < options.minHeight ? height : Math.max(height, options.minHeight),
    };
    if (wanted.width !== width || wanted.height !== height) await bounds(wanted);
  }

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
    hasFocus: true,
    setTitle(title) {
      state.title = title;
      const show = (text: string) => {
        document.title = text;
      };
      page.evaluate(show, title).catch(() => {});
    },
    async show() {
      try {
        if ((await bounds()).windowState === "minimized") await bounds({ windowState: "normal" });
        await page.bringToFront();
      } catch {
        // It went away meanwhile.
      }
    },
    async close() {
      if (state.isDestroyed) return true;
      state.isClosing = true;
      state.isClosing = await leaving.ask("close");
      if (!state.isClosing) return false;
      await page.close().catch(() => {});
      await gone();
      return true;
    },
    async reload() {
      if (state.isClosing && leaving.hasCrashed) return false;
      if (!(await leaving.ask("reload"))) return false;
      await session.send("Page.reload");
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

  await Promise.all([
    // The studio itself asks whether to record a voice. No other page gets to hear or see anything.
    browser.setPermission(
      pageOrigin,
      ...["microphone", "camera"].map((name) => ({ permission: { name }, state: "granted" as const })),
    ),
    session.send("Page.enable"),
    whole.send("Target.setDiscoverTargets", { discover: true }),
    session.send("Page.addScriptToEvaluateOnNewDocument", {
      // Without an answer to "may I leave?" the page would be gone before its words are saved.
      source: 'addEventListener("beforeunload", (event) => event.preventDefault())',
      // The first page is there already, and waits for its settings.
      runImmediately: true,
    }),
  ]);
  listening.resolve();
  return window;
}
