import { type ChildProcess, spawn } from "node:child_process";
import readline from "node:readline";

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
  return process.platform === "darwin" ? macMachine() : linuxMachine(programName);
}

/** Only web pages are opened: any other scheme could start a program. */
export function webAddress(url: string): string {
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

function linuxMachine(programName: string): Machine {
  return {
    notify({ title, body, onClick }) {
      const action = onClick ? ["--action=default=Open"] : [];
      const notice = run("notify-send", [`--app-name=${programName}`, ...action, "--", title, body], "pipe");
      notice.stdout?.on("data", (chosen) => {
        if (String(chosen).trim() === "default") onClick?.();
      });
    },
    stayAwake(what) {
      const guarded = what === "display" ? "idle:sleep" : "sleep";
      const inhibitor = run("systemd-inhibit", [
        `--what=${guarded}`,
        `--who=${programName}`,
        "--why=A film is being made",
        "sleep",
        "infinity",
      ]);
      return () => inhibitor.kill();
    },
    openUrl: (url) => finished("xdg-open", [webAddress(url)]),
    revealFile: (path) =>
      finished("dbus-send", [
        "--session",
        "--dest=org.freedesktop.FileManager1",
        "--type=method_call",
        "/org/freedesktop/FileManager1",
        "org.freedesktop.FileManager1.ShowItems",
        `array:string:file://${path.split("/").map(encodeURIComponent).join("/").replaceAll(",", "%2C")}`,
        "string:",
      ]),
    watchSleep(listener) {
      const monitor = run(
        "dbus-monitor",
        ["--system", "type='signal',interface='org.freedesktop.login1.Manager',member='PrepareForSleep'"],
        "pipe",
      );
      eachLine(monitor, (line) => {
        if (line.trim() === "boolean true") listener("suspend");
        if (line.trim() === "boolean false") listener("resume");
      });
    },
  };
}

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

function macMachine(): Machine {
  return {
    notify({ title, body }) {
      const script = "on run {title, body}\ndisplay notification body with title title\nend run";
      run("osascript", ["-e", script, title, body]);
    },
    stayAwake(what) {
      const caffeine = run("caffeinate", [what === "display" ? "-di" : "-i", "-w", String(process.pid)]);
      return () => caffeine.kill();
    },
    openUrl: (url) => finished("open", [webAddress(url)]),
    revealFile: (path) => finished("open", ["-R", path]),
    watchSleep(listener) {
      const watcher = run("osascript", ["-l", "JavaScript", "-e", macSleepWatcher], "pipe");
      eachLine(watcher, (line) => {
        if (line === "suspend" || line === "resume") listener(line);
      });
    },
  };
}

/** Starts a program that ends with ours. One that is missing does nothing. */
function run(program: string, args: string[], output: "ignore" | "pipe" = "ignore"): ChildProcess {
  const child = spawn(program, args, { stdio: ["ignore", output, "ignore"] });
  const end = () => child.kill();
  process.once("exit", end);
  child.on("exit", () => process.off("exit", end));
  child.on("error", () => process.off("exit", end));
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
