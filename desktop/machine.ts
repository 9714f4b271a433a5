import { type ChildProcess, spawn } from "node:child_process";
import path from "node:path";
import readline from "node:readline";
import { type System, thisSystem } from "../system/programs.mjs";

/** Less than the five seconds that a machine waits at most before it sleeps. */
const timeToSave = 3000;

/** Small things the operating system does for us, each through its own program. A headless run leaves the machine
 *  alone and tells its parent process instead, so that a test sees what would have happened. */

export interface Machine {
  notify(notice: { title: string; body: string; onClick?: () => void }): void;
  stayAwake(what: "display" | "system"): () => void;
  openUrl(url: string): Promise<void>;
  revealFile(path: string): Promise<void>;
  /** Calls back when the machine goes to sleep and wakes up, until the program ends. */
  watchSleep(listener: (event: "suspend" | "resume") => void): void;
}

export function machineOfPlatform(programName: string, headless: boolean): Machine {
  if (headless) return headlessMachine();
  const { links, notices, sleep } = thisSystem();
  return { ...openers[links], ...notifiers[notices](programName), ...sleepers[sleep](programName) };
}

/** Only web pages are opened: any other scheme could start a program. */
function webAddress(url: string): string {
  const { protocol, href } = new URL(url);
  if (protocol !== "http:" && protocol !== "https:")
    throw new Error(`Only web pages can be opened, not ${protocol}`);
  return href;
}

function headlessMachine(): Machine {
  const tell = (event: string, detail: unknown) => process.send?.({ event, detail });
  return {
    notify: ({ title, body }) => void tell("notification", { title, body }),
    stayAwake(what) {
      tell("stay-awake", what);
      return () => void tell("may-sleep", what);
    },
    async openUrl(url) {
      tell("open-url", webAddress(url));
    },
    async revealFile(path) {
      tell("reveal-file", path);
    },
    watchSleep(listener) {
      process.on("message", (message) => {
        if (message === "suspend" || message === "resume") listener(message);
      });
    },
  };
}

type Opener = Pick<Machine, "openUrl" | "revealFile">;
type Notifier = Pick<Machine, "notify">;
type Sleeper = Pick<Machine, "stayAwake" | "watchSleep">;

const openers: Record<System["links"], Opener> = {
  open: {
    openUrl: async (url) => finished("open", [webAddress(url)]),
    revealFile: (path) => finished("open", ["-R", path]),
  },
  "xdg-open": {
    openUrl: async (url) => finished("xdg-open", [webAddress(url)]),
    async revealFile(file) {
      const address = `file://${file.split("/").map(encodeURIComponent).join("/").replaceAll(",", "%2C")}`;
      const shown = finished("dbus-send", [
        "--session",
        "--print-reply",
        "--dest=org.freedesktop.FileManager1",
        "--type=method_call",
        "/org/freedesktop/FileManager1",
        "org.freedesktop.FileManager1.ShowItems",
        `array:string:${address}`,
        "string:",
      ]);
      // Some file managers can't select a file; they can show its folder.
      await shown.catch(() => finished("xdg-open", [path.dirname(file)]));
    },
  },
};

const notifiers: Record<System["notices"], (programName: string) => Notifier> = {
  osascript: () => ({
    notify({ title, body }) {
      const script = "on run {title, body}\ndisplay notification body with title title\nend run";
      accompany("osascript", ["-e", script, title, body]);
    },
  }),
  "notify-send": (programName) => ({
    notify({ title, body, onClick }) {
      const action = onClick ? ["--action=default=Open"] : [];
      const notice = accompany("notify-send", [`--app-name=${programName}`, ...action, "--", title, body]);
      eachLine(notice, (chosen) => {
        if (chosen === "default") onClick?.();
      });
    },
  }),
};

/** Told by the system over the workspace's own notifications, which AppleScript's JavaScript can hear. */
const macSleepWatcher = `
ObjC.import("AppKit");
ObjC.registerSubclass({ name: "SleepWatcher", methods: {
  "sleeps:": { types: ["void", ["id"]], implementation: () => say("suspend") },
  "wakes:": { types: ["void", ["id"]], implementation: () => say("resume") } } });
const say = (word) => $.NSFileHandle.fileHandleWithStandardOutput.writeData(
  $(word + "\\n").dataUsingEncoding($.NSUTF8StringEncoding));
const watcher = $.SleepWatcher.alloc.init;
const center = $.NSWorkspace.sharedWorkspace.notificationCenter;
center.addObserverSelectorNameObject(watcher, "sleeps:", $.NSWorkspaceWillSleepNotification, $());
center.addObserverSelectorNameObject(watcher, "wakes:", $.NSWorkspaceDidWakeNotification, $());
$.NSRunLoop.currentRunLoop.run;
`;

const sleepers: Record<System["sleep"], (programName: string) => Sleeper> = {
  caffeinate: () => ({
    stayAwake(what) {
      const caffeine = spawnQuietly("caffeinate", [
        what === "display" ? "-di" : "-i",
        "-w",
        String(process.pid),
      ]);
      return () => caffeine.kill();
    },
    watchSleep(listener) {
      const watcher = accompany("osascript", ["-l", "JavaScript", "-e", macSleepWatcher]);
      eachLine(watcher, (line) => {
        if (line === "suspend" || line === "resume") listener(line);
      });
    },
  }),
  "systemd-inhibit": (programName) => ({
    stayAwake: (what) =>
      inhibit(programName, "block", what === "display" ? "idle:sleep" : "sleep", "A film is being made"),
    watchSleep(listener) {
      const monitor = accompany("dbus-monitor", [
        "--system",
        "type='signal',interface='org.freedesktop.login1.Manager',member='PrepareForSleep'",
      ]);
      // The machine waits a moment for those who have something to save.
      const delaySleep = () => inhibit(programName, "delay", "sleep", "The film is being saved");
      let release = delaySleep();
      eachLine(monitor, (line) => {
        if (line.trim() === "boolean true") {
          listener("suspend");
          setTimeout(release, timeToSave);
        }
        if (line.trim() === "boolean false") {
          listener("resume");
          release();
          release = delaySleep();
        }
      });
    },
  }),
};

/** Keeps the machine from something until the answer is called or this program has ended. */
function inhibit(programName: string, mode: "block" | "delay", what: string, why: string): () => void {
  // It holds as long as the program that it runs, and `cat` ends when its input does.
  const holder = spawnQuietly("systemd-inhibit", [
    `--mode=${mode}`,
    `--what=${what}`,
    `--who=${programName}`,
    `--why=${why}`,
    "cat",
  ]);
  return () => void holder.stdin?.end();
}

/** Starts a program that ends with ours, even if ours is killed: its shell waits for this end of the pipe to close. */
function accompany(program: string, args: string[]): ChildProcess {
  return spawnQuietly("sh", ["-c", `"$@" & cat > /dev/null; kill $!`, "sh", program, ...args]);
}

/** One that is missing does nothing. */
function spawnQuietly(program: string, args: string[]): ChildProcess {
  // A terminal's Ctrl+C would end the shell alone, and not the program that it looks after.
  const child = spawn(program, args, { stdio: ["pipe", "pipe", "ignore"], detached: true });
  child.on("error", () => {});
  child.stdin?.on("error", () => {});
  return child;
}

function finished(program: string, args: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: "ignore", detached: true });
    child.on("error", (error) => reject(new Error(`${program} could not be started: ${error.message}`)));
    child.on("exit", (code) => (code === 0 ? resolve() : reject(new Error(`${program} ended with ${code}`))));
  });
}

function eachLine(child: ChildProcess, listener: (line: string) => void): void {
  if (child.stdout) readline.createInterface({ input: child.stdout }).on("line", listener);
}
