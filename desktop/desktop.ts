import type { FileHandle } from "node:fs/promises";
import type {
  MenuItemData,
  MenuRole,
  MessageBoxOptions,
  OpenDialogOptions,
  SaveDialogOptions,
} from "../common/chrome.ts";

/** Everything the studio asks of the machine it runs on. It knows nothing of films. */
export interface Desktop {
  /** No window is shown, secrets stay in a file, and nothing outside the home folder is touched. */
  readonly headless: boolean;

  /** False when another instance runs already; that one is then given this one's arguments. */
  requestSingleInstanceLock(): Promise<boolean>;
  on<Event extends keyof DesktopEvents>(event: Event, listener: (detail: DesktopEvents[Event]) => void): void;

  /** Says who answers the pages. Calls that come earlier wait. */
  serve(service: PageService): void;

  /** Ends the program: each window is asked to leave first, and one that stays ends the quitting. */
  quit(): Promise<void>;
  readonly isQuitting: boolean;
  /** Ends the program at once. */
  exit(code: number): void;

  createWindow(options: WindowOptions): Promise<DesktopWindow>;
  /** All open windows, the first one first. */
  windows(): DesktopWindow[];
  focusedWindow(): DesktopWindow | null;

  setApplicationMenu(template: MenuItem[]): void;

  showOpenDialog(options: OpenDialogOptions): Promise<{ canceled: boolean; filePaths: string[] }>;
  showSaveDialog(options: SaveDialogOptions): Promise<{ canceled: boolean; filePath?: string }>;
  /** The position of the pressed button. */
  showMessageBox(options: MessageBoxOptions): Promise<{ response: number }>;

  notify(notice: { title: string; body: string; onClick?: () => void }): void;
  /** Keeps the display, or only the machine, from sleeping until the answer is called. */
  stayAwake(what: "display" | "system"): () => void;

  /** Small secrets, kept by the system's store or in a file only this user can decrypt. */
  readonly secrets: SecretStore;

  /** Opens a web address in the user's browser. Only http and https. */
  openUrl(url: string): Promise<void>;
  revealFile(path: string): Promise<void>;
  /** Makes this program the handler of the schemes, and gives the user a launcher with an icon. */
  registerUrlSchemes(schemes: string[]): Promise<void>;

  readonly updater: Updater;
}

export interface DesktopEvents {
  /** Another start of the program, with its arguments; deep links come this way too. */
  "second-instance": string[];
  /** The program's icon was clicked. */
  activate: undefined;
  "window-all-closed": undefined;
  /** The last window is gone, and nobody closed it. */
  "window-lost": undefined;
  suspend: undefined;
  resume: undefined;
}

export interface PageService {
  request(call: PageCall): Promise<unknown>;
  message(call: PageCall): void;
  /** Answers an address of the scheme `local`. */
  file(request: { url: string; range?: string }): Promise<FileAnswer>;
}

export interface FileAnswer {
  status: number;
  headers?: Record<string, string | number>;
  body: string | FilePart;
}

/** Read while it is sent, and closed by whoever sends it, also when the page loses interest. */
export interface FilePart {
  file: FileHandle;
  start: number;
  /** The last byte's place. */
  end: number;
}

export interface SecretStore {
  read(name: string): Promise<string | null>;
  write(name: string, secret: string): Promise<void>;
  remove(name: string): Promise<void>;
}

export interface Updater {
  /** The newest version, or null when this is it. A found one is downloaded in the background. */
  check(): Promise<UpdateOffer | null>;
  /** Installs the downloaded update and starts the new version. */
  quitAndInstall(): Promise<void>;
  /** What was downloaded is installed when the program quits. */
  onDownloaded(listener: (update: UpdateOffer) => void): void;
  onError(listener: (error: Error) => void): void;
}

export interface UpdateOffer {
  version: string;
  releaseNotes?: string | { note?: string }[] | null;
}

export interface MenuItem extends Omit<MenuItemData, "id" | "submenu"> {
  click?: () => void;
  submenu?: MenuItem[];
}

export interface WindowOptions {
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  title: string;
  openDevTools?: boolean;
  /** Asked before the window closes or reloads; answering false keeps it as it is. */
  mayLeave(window: DesktopWindow, reason: "close" | "reload"): Promise<boolean>;
}

export interface DesktopWindow {
  readonly isDestroyed: boolean;
  readonly isLoading: boolean;
  setTitle(title: string): void;
  /** Brings it forward, also when it was minimised. */
  show(): void;
  /** True when it closed, false when it wanted to stay. */
  close(): Promise<boolean>;
  reload(): Promise<boolean>;
  /** Sends an event to the page. Never throws; a page that is gone misses it. */
  push(channel: string, payload?: unknown): void;
  /** Calls a function the page published on `window`, over the debugging pipe. Answers `undefined` when there
   *  is none. */
  call(name: string, ...args: unknown[]): Promise<unknown>;
  on<Event extends keyof WindowEvents>(event: Event, listener: (detail: WindowEvents[Event]) => void): void;
}

export interface WindowEvents {
  /** Also when the browser behind it has crashed. */
  closed: { hasCrashed: boolean };
  loaded: undefined;
  console: { level: "log" | "warn" | "error"; message: string; file: string; line: number };
  crashed: { reason: string; exitCode: number };
  loadFailed: { code: number; description: string; url: string };
  contextMenu: ContextMenuRequest;
}

/** What lies under the pointer when the user asks for a context menu. */
export interface ContextMenuRequest {
  misspelledWord: string;
  suggestions: string[];
  isEditable: boolean;
  selectionText: string;
  replaceMisspelling(word: string): void;
  addToDictionary(): void;
  run(role: MenuRole): void;
  show(menu: MenuItem[]): void;
}

/** A request or message from the page. */
export interface PageCall {
  channel: string;
  argument: unknown;
  about: unknown;
  window: DesktopWindow;
}
