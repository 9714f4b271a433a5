import fs from "node:fs";
import path from "node:path";

const places = [
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
];

/** The machine's Chromium; `CHROMIUM_PATH` names another one. */
export function findChromium(): string {
  for (const place of [process.env.CHROMIUM_PATH, ...places]) {
    if (!place) continue;
    if (path.isAbsolute(place)) {
      if (fs.existsSync(place)) return place;
      continue;
    }
    for (const folder of (process.env.PATH ?? "").split(path.delimiter)) {
      const file = path.join(folder, place);
      if (folder && fs.existsSync(file)) return file;
    }
  }
  throw new Error("The studio needs Chromium to open its window. Install it, then start the studio again.");
}
