// A Mac gets a browser for the studio alone: Chrome for Testing, in the version that the studio's client names.
import fs from "node:fs";
import path from "node:path";
import { browserCache, findPrograms } from "../system/programs.mjs";

const longestPause = 20_000;

/** When it can't be had, whatever browser there is serves. `address` is for another place than its maker's. */
export async function bringBrowser(address) {
  const { PUPPETEER_REVISIONS } = await import("puppeteer-core/internal/revisions.js");
  const place = path.join(browserCache, `chrome-${PUPPETEER_REVISIONS.chrome}`);
  const [present] = findPrograms("browser");
  if (present && (present === process.env.CHROMIUM_PATH || present.startsWith(place))) return;

  console.log("Loading the studio's browser. This happens once and takes a few minutes.");
  const coming = path.join(browserCache, `coming-${process.pid}`);
  try {
    const { Browser, install } = await import("@puppeteer/browsers");
    const { executablePath } = await unlessItStops((downloadProgressCallback) =>
      install({
        browser: Browser.CHROME,
        buildId: PUPPETEER_REVISIONS.chrome,
        cacheDir: coming,
        baseUrl: address,
        downloadProgressCallback,
      }),
    );
    // Whole, or not there at all.
    fs.renameSync(path.resolve(executablePath, "../../../.."), place);
    removeOldVersions();
  } catch (error) {
    console.error("The studio's browser could not be loaded.", error.message.split("\n").at(-1).trim());
  } finally {
    fs.rmSync(coming, { recursive: true, force: true });
  }
}

/** A download that stops in its middle says nothing. */
function unlessItStops(download) {
  return new Promise((resolve, reject) => {
    const patience = setTimeout(() => reject(new Error("Its download has stopped.")), longestPause);
    const onProgress = (loaded, total) => (loaded < total ? patience.refresh() : clearTimeout(patience));
    download(onProgress)
      .then(resolve, reject)
      .finally(() => clearTimeout(patience));
  });
}

/** The version before may still be showing a window. */
function removeOldVersions() {
  const versions = fs
    .readdirSync(browserCache)
    .filter((name) => name.startsWith("chrome-"))
    .sort((one, other) => other.localeCompare(one, "en", { numeric: true }));
  for (const old of versions.slice(2)) {
    fs.rmSync(path.join(browserCache, old), { recursive: true, force: true });
  }
}
