import path from "node:path";
import {
  type ChromeMessages,
  type ChromePushes,
  type ChromeRequests,
  cancellingButton,
  type MenuItemData,
  type MenuRole,
  type Place,
} from "../common/chrome.ts";
import type { BrowserWindow } from "./browser-window.ts";
import type { ContextMenuRequest, Desktop, MenuItem, PageCall } from "./desktop.ts";
import { openDialogFolders } from "./dialog-folders.ts";
import { locateFiles } from "./dropped-files.ts";
import { existing, listFolder, lookUp, makeFolder, userPlaces } from "./folders.ts";
import { openSpelling } from "./spelling.ts";

/** Menus and dialogs, which the window draws in the studio's own look. */
export interface Chrome
  extends Pick<Desktop, "setApplicationMenu" | "showOpenDialog" | "showSaveDialog" | "showMessageBox"> {
  /** Answers what the page asks on channels that begin with "chrome:". */
  request(call: PageCall): Promise<unknown>;
  message(call: PageCall): void;
}

export function isChromeChannel(channel: string): boolean {
  return channel.startsWith("chrome:");
}

export interface ChromeOptions {
  home: string;
  /** The application-data folder. */
  folder: string;
  /** Places of the file dialogs beside the user's own folders; a dialog begins in the first one. */
  places: () => readonly { name: string; path: string }[];
  /** The window in which dialogs appear. */
  window: () => BrowserWindow | undefined;
  runRole: (role: MenuRole, window: BrowserWindow) => void;
  onContextMenu: (request: ContextMenuRequest, window: BrowserWindow) => void;
}

type Answer = ChromeMessages["chrome:answer"];
type DialogChannel = "chrome:show-open-dialog" | "chrome:show-save-dialog" | "chrome:show-message-box";

interface Dialog {
  isShown: boolean;
  show(): void;
  /** Null when it went away unanswered. */
  end(answer: Answer | null): void;
}

export function createChrome(options: ChromeOptions): Chrome {
  const spelling = openSpelling(options.folder);
  const folders = openDialogFolders(options.folder);
  const applicationMenu = { data: [] as MenuItemData[], clicks: new Map<string, () => void>() };
  let contextClicks = new Map<string, () => void>();
  /** The page of each window: whether it listens yet, and its dialogs. */
  const pages = new Map<BrowserWindow, { isListening: boolean; dialogs: Map<number, Dialog> }>();
  let lastId = 0;

  function pageOf(window: BrowserWindow) {
    const known = pages.get(window);
    if (known) return known;
    const page = { isListening: false, dialogs: new Map<number, Dialog>() };
    pages.set(window, page);

    const endDialogs = (which: (dialog: Dialog) => boolean) => {
      for (const dialog of [...page.dialogs.values()]) if (which(dialog)) dialog.end(null);
    };
    const left = () => {
      page.isListening = false;
      endDialogs((dialog) => dialog.isShown);
    };
    window.session.on("Page.frameNavigated", ({ frame }) => {
      if (!frame.parentId) left();
    });
    window.on("crashed", left);
    window.on("closed", () => {
      endDialogs(() => true);
      pages.delete(window);
    });
    return page;
  }

  function push<Channel extends keyof ChromePushes>(
    window: BrowserWindow,
    channel: Channel,
    payload: ChromePushes[Channel],
  ): void {
    window.push(channel, payload);
  }

  /** Shows a dialog as soon as the page can, and waits for its end. */
  function ask<Channel extends DialogChannel>(
    channel: Channel,
    payload: Omit<ChromePushes[Channel], "id">,
  ): Promise<Answer | null> {
    const window = options.window();
    if (!window) return Promise.resolve(null);
    const page = pageOf(window);
    const id = ++lastId;
    return new Promise((resolve) => {
      const dialog: Dialog = {
        isShown: false,
        show() {
          dialog.isShown = true;
          push(window, channel, { id, ...payload } as ChromePushes[Channel]);
        },
        end(answer) {
          page.dialogs.delete(id);
          resolve(answer);
        },
      };
      page.dialogs.set(id, dialog);
      if (page.isListening) dialog.show();
    });
  }

  async function places(): Promise<Place[]> {
    const ofUser = await userPlaces(options.home);
    // A film may lie among the user's documents.
    const own = options.places().filter(({ path }) => ofUser.every((place) => place.path !== path));
    return [...(await existing(own.map((place): Place => ({ ...place, kind: "folder" })))), ...ofUser];
  }

  async function startOf(purpose: string, defaultPath: string | undefined, isSave: boolean) {
    const usual = [
      ...options.places().map((place) => place.path),
      path.join(options.home, "Documents"),
      options.home,
    ];
    return folders.start({ purpose, defaultPath, isSave }, usual);
  }

  const requests: {
    [Channel in keyof ChromeRequests]: (
      argument: ChromeRequests[Channel]["takes"],
      window: BrowserWindow,
    ) => ChromeRequests[Channel]["gives"] | Promise<ChromeRequests[Channel]["gives"]>;
  } = {
    "chrome:hello"(_, window) {
      const page = pageOf(window);
      page.isListening = true;
      push(window, "chrome:application-menu", applicationMenu.data);
      for (const dialog of page.dialogs.values()) dialog.show();
      return undefined;
    },
    "chrome:places": places,
    "chrome:list-folder": ({ folder, packages }) => listFolder(folder, packages),
    "chrome:make-folder": ({ folder, name }) => makeFolder(folder, name),
    "chrome:look-up": (argument) => lookUp(options.home, argument),
    "chrome:locate-files": ({ request }, window) => locateFiles(window.session, request),
  };

  const messages: {
    [Channel in keyof ChromeMessages]: (argument: ChromeMessages[Channel], window: BrowserWindow) => void;
  } = {
    "chrome:menu-item": ({ id }) => (applicationMenu.clicks.get(id) ?? contextClicks.get(id))?.(),
    "chrome:role": ({ role }, window) => options.runRole(role, window),
    "chrome:focus"(hasFocus, window) {
      window.hasFocus = hasFocus;
    },
    "chrome:answer": (answer, window) => pageOf(window).dialogs.get(answer.id)?.end(answer),
    async "chrome:context-menu"({ x, y, word, isEditable, selectionText }, window) {
      const suggestions = word ? await spelling.check(word) : null;
      options.onContextMenu(
        {
          misspelledWord: suggestions ? word : "",
          suggestions: suggestions ?? [],
          isEditable,
          selectionText,
          replaceMisspelling: (word) => push(window, "chrome:replace-word", { word }),
          addToDictionary: () => spelling.add(word),
          run(role) {
            if (role === "paste") options.runRole(role, window);
            else push(window, "chrome:edit", { role });
          },
          show(menu) {
            contextClicks = new Map();
            push(window, "chrome:show-context-menu", {
              x,
              y,
              menu: menuData(menu, contextClicks, "context"),
            });
          },
        },
        window,
      );
    },
  };

  return {
    async request({ channel, argument, window }) {
      const answer = requests[channel as keyof ChromeRequests] as
        | ((argument: unknown, window: BrowserWindow) => unknown)
        | undefined;
      if (!answer) throw new Error(`Nobody answers ${channel}`);
      return answer(argument, window as BrowserWindow);
    },
    message({ channel, argument, window }) {
      const hear = messages[channel as keyof ChromeMessages] as
        | ((argument: unknown, window: BrowserWindow) => void)
        | undefined;
      hear?.(argument, window as BrowserWindow);
    },

    setApplicationMenu(template) {
      applicationMenu.clicks.clear();
      applicationMenu.data = menuData(template, applicationMenu.clicks, "menu");
      for (const [window, page] of pages) {
        if (page.isListening) push(window, "chrome:application-menu", applicationMenu.data);
      }
    },

    async showOpenDialog(dialog) {
      const purpose = dialog.purpose ?? dialog.title ?? "open";
      const { folder } = await startOf(purpose, dialog.defaultPath, false);
      const answer = await ask("chrome:show-open-dialog", { options: dialog, folder });
      const filePaths = answer?.kind === "open" ? answer.filePaths : [];
      if (filePaths[0]) folders.remember(purpose, path.dirname(filePaths[0]));
      return { canceled: filePaths.length === 0, filePaths };
    },

    async showSaveDialog(dialog) {
      const purpose = dialog.purpose ?? dialog.title ?? "save";
      const start = await startOf(purpose, dialog.defaultPath, true);
      const answer = await ask("chrome:show-save-dialog", { options: dialog, ...start });
      if (answer?.kind !== "save" || !answer.filePath) return { canceled: true };
      folders.remember(purpose, path.dirname(answer.filePath));
      return { canceled: false, filePath: answer.filePath };
    },

    async showMessageBox(box) {
      const answer = await ask("chrome:show-message-box", { options: box });
      return { response: answer?.kind === "message" ? answer.response : cancellingButton(box) };
    },
  };
}

/** The menu without its functions, which stay here under the ids that the page sends back. */
function menuData(menu: readonly MenuItem[], clicks: Map<string, () => void>, name: string): MenuItemData[] {
  return menu.map(({ click, submenu, ...item }) => {
    const data: MenuItemData = { ...item };
    if (click) {
      data.id = `${name}-${clicks.size}`;
      clicks.set(data.id, click);
    }
    if (submenu) data.submenu = menuData(submenu, clicks, name);
    return data;
  });
}
