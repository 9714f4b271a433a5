// Plain JavaScript, because the set-up looks for it too, on whatever Node the machine has.
import fs from "node:fs";
import path from "node:path";

export function findChromium() {
  return findProgram([
    process.env.CHROMIUM_PATH,
    "chromium",
    "chromium-browser",
    "google-chrome",
    "google-chrome-stable",
    "/Applications/Chromium.app/Contents/MacOS/Chromium",
    "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  ]);
}

export function findProgram(places) {
  const folders = (process.env.PATH ?? "").split(path.delimiter).filter(Boolean);
  return places
    .filter(Boolean)
    .flatMap((place) => (path.isAbsolute(place) ? place : folders.map((folder) => path.join(folder, place))))
    .find((file) => fs.existsSync(file));
}
