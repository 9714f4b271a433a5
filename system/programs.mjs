// What each system offers and the studio uses. Plain JavaScript, because the set-up reads it too, on whatever Node the
// machine has.
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { fileURLToPath } from "node:url";

/** The browser that the set-up brings to a Mac is for all of the user's studios, whatever home they are given. */
export const browserCache = path.join(ownHome(), "Library/Caches/quillo-kestrane");

const packages = fileURLToPath(new URL("../node_modules/", import.meta.url));
const inPackages = (file) => path.join(packages, file);
const fromHomebrew = (name) => [`/opt/homebrew/bin/${name}`, `/usr/local/bin/${name}`];
const inApplications = (name) => `/Applications/${name}.app/Contents/MacOS/${name}`;

/** Where there are several, the first that is there serves. A program is given by its name on the search path, or by
 *  its whole path, in which a star stands for its version. */
export const systems = {
  mac: {
    node: [inPackages(".bin/node")],
    ffmpeg: [
      "ffmpeg",
      ...fromHomebrew("ffmpeg"),
      inPackages(`@ffmpeg-installer/darwin-${process.arch}/ffmpeg`),
    ],
    ffprobe: [
      "ffprobe",
      ...fromHomebrew("ffprobe"),
      inPackages(`@ffprobe-installer/darwin-${process.arch}/ffprobe`),
    ],
    // The system gives a clicked link to any running copy of the user's browser, and the studio's would be one. Chromium
    // plays no films there.
    browser: [
      `${browserCache}/chrome-*/Google Chrome for Testing.app/Contents/MacOS/Google Chrome for Testing`,
      inApplications("Google Chrome"),
      inApplications("Chromium"),
    ],
    voices: ["say"],
    secrets: "security",
    links: "open",
    notices: "osascript",
    sleep: "caffeinate",
    icon: "osacompile",
  },
  debian: {
    node: [inPackages(".bin/node")],
    ffmpeg: ["ffmpeg"],
    ffprobe: ["ffprobe"],
    browser: ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"],
    voices: ["flite", "espeak-ng"],
    secrets: "secret-tool",
    links: "xdg-open",
    notices: "notify-send",
    sleep: "systemd-inhibit",
    icon: "desktop entry",
  },
};

export const thisSystem = () => (process.platform === "darwin" ? systems.mac : systems.debian);

/** All that are there, the first choice first. */
export function findPrograms(kind) {
  // The studio's settings may name a browser of their own.
  const named = kind === "browser" ? placesOf(process.env.CHROMIUM_PATH ?? "").filter(isProgram) : [];
  return named.length > 0 ? named : thisSystem()[kind].flatMap(placesOf).filter(isProgram);
}

export function isOnSearchPath(name) {
  return placesOf(name).some(isProgram);
}

/** Those that come with the studio's packages. */
export function packagedPrograms() {
  return Object.values(thisSystem())
    .flat()
    .filter((program) => program.startsWith(packages));
}

function placesOf(program) {
  if (!path.isAbsolute(program)) {
    const folders = (process.env.PATH ?? "").split(path.delimiter);
    return folders.filter((folder) => folder && program).map((folder) => path.join(folder, program));
  }
  const [start, end] = program.split("*");
  if (end === undefined) return [program];
  const folder = path.dirname(start);
  const versions = fs.existsSync(folder) ? fs.readdirSync(folder) : [];
  return versions
    .filter((name) => name.startsWith(path.basename(start)))
    .sort((one, other) => other.localeCompare(one, "en", { numeric: true }))
    .map((name) => path.join(folder, name) + end);
}

function isProgram(file) {
  try {
    fs.accessSync(file, fs.constants.X_OK);
    return fs.statSync(file).isFile();
  } catch {
    return false;
  }
}

function ownHome() {
  try {
    return os.userInfo().homedir;
  } catch {
    // In a container the user may have no name, and no home.
    return os.homedir();
  }
}
