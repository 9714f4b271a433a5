import { spawnSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { thisSystem } from "../system/programs.mjs";
import { windowClass } from "./chromium.ts";
import { replaceFile } from "./replace-file.ts";

export interface Launcher {
  /** Shown to the user. */
  name: string;
  /** A name for files. */
  id: string;
  /** The program and its first arguments. */
  command: string[];
  /** Where the program starts, so that it finds its `.env`. */
  folder: string;
  /** A file outside that folder: the system starts it, and it starts the program. */
  starter: string;
  icon: string;
  schemes: string[];
}

/** Makes the program the handler of its schemes. The same step gives the user a launcher with an icon. A disk that is full
 *  keeps nobody from the program itself. */
export function installLauncher(launcher: Launcher, home = os.homedir()): void {
  const starter = starterScript(launcher);
  const install = { osacompile: installApplet, "desktop entry": installDesktopEntry }[thisSystem().icon];
  try {
    const isThere = fs.existsSync(launcher.starter) && fs.readFileSync(launcher.starter, "utf8") === starter;
    if (!isThere) replaceFile(launcher.starter, starter);
    install(launcher, home);
  } catch (error) {
    console.warn("[launcher] The icon can't be installed:", (error as Error).message);
  }
}

function installDesktopEntry(launcher: Launcher, home: string): void {
  const folder = path.join(home, ".local/share/applications");
  const file = path.join(folder, `${launcher.id}.desktop`);
  const entry = desktopEntry(launcher);
  if (fs.existsSync(file) && fs.readFileSync(file, "utf8") === entry) return;
  fs.mkdirSync(folder, { recursive: true });
  fs.writeFileSync(file, entry);
  const types = launcher.schemes.map((scheme) => `x-scheme-handler/${scheme}`);
  spawnSync("xdg-mime", ["default", `${launcher.id}.desktop`, ...types], { stdio: "ignore" });
  spawnSync("update-desktop-database", [folder], { stdio: "ignore" });
}

/** An update that was cut off in the middle has taken the program away. The last version then takes its place again;
 *  only somebody who stands outside can do that. The system starts what has an icon with a search path of its own, on
 *  which neither npm may be nor ffmpeg: the one of this start goes along. */
export function starterScript({ command, folder }: Pick<Launcher, "command" | "folder">): string {
  const searchPath = (process.env.PATH ?? "").split(path.delimiter);
  const lasting = searchPath.filter((place) => !place.endsWith("node_modules/.bin"));
  return [
    "#!/bin/sh",
    `export PATH=${forShell(lasting.join(path.delimiter))}`,
    `program=${forShell(folder)}`,
    `[ -e "$program" ] || mv "$program.update/previous" "$program"`,
    `cd "$program" && exec ${command.map(forShell).join(" ")} "$@"`,
    "",
  ].join("\n");
}

const forShell = (text: string) => `'${text.replaceAll("'", "'\\''")}'`;

function desktopEntry({ name, starter, icon, schemes }: Launcher): string {
  // Not every desktop understands quotes, so there are some only where they are needed.
  const quoted = ["sh", starter]
    .map((part) => (/^[\w./@+:,=-]+$/.test(part) ? part : `"${part.replace(/[\\"`$]/g, "\\$&")}"`))
    .map((part) => part.replaceAll("%", "%%"));
  return [
    "[Desktop Entry]",
    "Type=Application",
    `Name=${name}`,
    `Exec=${quoted.join(" ")} %u`,
    `Icon=${icon}`,
    `StartupWMClass=${windowClass}`,
    "Categories=AudioVideo;Video;",
    `MimeType=${schemes.map((scheme) => `x-scheme-handler/${scheme};`).join("")}`,
    "",
  ].join("\n");
}

/** AppleScript is the one way to a clickable program that hears of opened links without a compiler. */
function installApplet(launcher: Launcher, home: string): void {
  const app = path.join(home, "Applications", `${launcher.name}.app`);
  const start = `sh ${forShell(launcher.starter)}`;
  const quoted = (text: string) => `"${text.replace(/[\\"]/g, "\\$&")}"`;
  const script = [
    "on run",
    `do shell script ${quoted(`${start} >/dev/null 2>&1 &`)}`,
    "end run",
    "on open location link",
    `do shell script ${quoted(`${start} `)} & quoted form of link & " >/dev/null 2>&1 &"`,
    "end open location",
  ].join("\n");
  const resources = path.join(app, "Contents/Resources");
  const marker = path.join(resources, "start.applescript");
  if (fs.existsSync(marker) && fs.readFileSync(marker, "utf8") === script) return;

  fs.mkdirSync(path.dirname(app), { recursive: true });
  fs.rmSync(app, { recursive: true, force: true });
  spawnSync("osacompile", ["-o", app, "-e", script], { stdio: "ignore" });
  if (!fs.existsSync(app)) return;
  const plist = path.join(app, "Contents/Info.plist");
  const types = JSON.stringify([{ CFBundleURLName: launcher.name, CFBundleURLSchemes: launcher.schemes }]);
  const run = (program: string, ...args: string[]) => spawnSync(program, args, { stdio: "ignore" });
  run("plutil", "-replace", "CFBundleURLTypes", "-json", types, plist);
  run("plutil", "-replace", "CFBundleIdentifier", "-string", `local.${launcher.id}`, plist);
  // AppleScript's own icon would go before ours.
  run("plutil", "-remove", "CFBundleIconName", plist);
  fs.rmSync(path.join(resources, "Assets.car"), { force: true });
  run("sips", "-s", "format", "icns", launcher.icon, "--out", path.join(resources, "applet.icns"));
  fs.writeFileSync(marker, script);
  // Whatever is changed later breaks the seal, and the program doesn't start.
  run("codesign", "--force", "--sign", "-", app);
  const register =
    "/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister";
  run(register, "-f", app);
}
