import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import fs from "node:fs";
import path from "node:path";
import { pipeline } from "node:stream/promises";
import type { UpdateOffer, Updater } from "./desktop.ts";
import { isSigned, type Release } from "./release.ts";

export interface UpdaterOptions {
  /** The address of the feed's document. Without one there is never an update. */
  feed?: string;
  /** What the feed offers counts only when it is signed with this key. */
  publicKey?: string;
  /** Arguments for Node, in a new version's folder: brings the packages it needs. */
  prepare: string[];
}

export interface ProgramUpdater extends Updater {
  /** The last thing the program does: puts a downloaded version in its place, and starts it if that was asked. */
  finish(): Promise<void>;
}

const notWhatWasSigned = "The downloaded update is not what the maker signed.";

/** A restart must not inherit what the program has read and set since it began. */
const environment = { ...process.env };

export function openUpdater({
  feed,
  publicKey,
  prepare,
  version,
  programFolder,
  command,
  quit,
}: UpdaterOptions & {
  version: string;
  programFolder: string;
  command: string[];
  quit: () => Promise<void>;
}): ProgramUpdater {
  // Beside the program, so that one step puts it in the program's place.
  const workshop = `${programFolder}.update`;
  const fresh = path.join(workshop, "new");
  const previous = path.join(workshop, "previous");

  /** One at a time; what follows it comes after the restart. */
  let found: { offer: UpdateOffer; isReady: boolean } | undefined;
  let checking: Promise<UpdateOffer | null> | undefined;
  let startsAgain = false;
  let downloaded: (update: UpdateOffer) => void = () => {};
  let failed: (error: Error) => void = () => {};

  async function look(): Promise<UpdateOffer | null> {
    if (found) {
      if (found.isReady) downloaded(found.offer);
      return found.offer;
    }
    // Whoever works on the program has changes in its folder that are nowhere else.
    if (fs.existsSync(path.join(programFolder, ".git"))) return null;
    keepWhatIsOurs();
    await fs.promises.rm(workshop, { recursive: true, force: true });

    const release = feed && (await newestRelease(feed));
    if (!release || !isNewer(release.version, version)) return null;
    await fs.promises.mkdir(fresh, { recursive: true });
    const update = { offer: release, isReady: false };
    found = update;
    download(release).then(
      () => {
        update.isReady = true;
        downloaded(release);
      },
      (error) => {
        found = undefined;
        failed(error);
      },
    );
    return release;
  }

  async function newestRelease(address: string): Promise<Release> {
    if (!publicKey) throw new Error("Without the maker's public key no update can be trusted.");
    const response = await fetch(address, { signal: AbortSignal.timeout(30_000) });
    if (!response.ok) throw new Error(`The update feed answered ${response.status}.`);
    const release = (await response.json()) as Release;
    if (!isSigned(release, publicKey)) throw new Error("The offered update is not signed by the maker.");
    return release;
  }

  async function download({ archive, sha512, size }: Release): Promise<void> {
    const response = await fetch(new URL(archive, feed));
    if (!response.ok || !response.body)
      throw new Error(`The update could not be loaded: ${response.status}.`);
    const file = path.join(workshop, "archive");
    const hash = createHash("sha512");
    let loaded = 0;
    await pipeline(
      response.body,
      async function* (pieces) {
        for await (const piece of pieces) {
          loaded += piece.length;
          if (loaded > size) throw new Error(notWhatWasSigned);
          hash.update(piece);
          yield piece;
        }
      },
      fs.createWriteStream(file),
    );
    if (hash.digest("hex") !== sha512) throw new Error(notWhatWasSigned);
    // Files as new as this moment: whatever is built from them is built again.
    await run("tar", ["-xmzf", file], fresh);
    await run(process.execPath, prepare, fresh);
  }

  /** What the new version does not bring stays: the user's settings, and whatever else lay in the folder. */
  function keepWhatIsOurs(): void {
    if (!fs.existsSync(previous)) return;
    for (const name of fs.readdirSync(previous)) {
      const place = path.join(programFolder, name);
      if (!fs.existsSync(place)) fs.renameSync(path.join(previous, name), place);
    }
  }

  function install(): void {
    fs.renameSync(programFolder, previous);
    try {
      fs.renameSync(fresh, programFolder);
    } catch (error) {
      fs.renameSync(previous, programFolder);
      throw error;
    }
    keepWhatIsOurs();
  }

  return {
    check() {
      checking ??= look().finally(() => {
        checking = undefined;
      });
      return checking;
    },
    async quitAndInstall() {
      if (!found?.isReady) throw new Error("No update has been downloaded yet.");
      startsAgain = true;
      // Comes back only when a window wanted to stay.
      await quit();
      startsAgain = false;
    },
    async finish() {
      if (found?.isReady) {
        try {
          install();
        } catch (error) {
          failed(error as Error);
          // Whoever writes that down needs a moment.
          await new Promise((resolve) => setTimeout(resolve, 100));
        }
      }
      if (!startsAgain) return;
      const [program = "", ...args] = command;
      spawn(program, args, { cwd: programFolder, env: environment, detached: true, stdio: "ignore" }).unref();
    },
    onDownloaded: (listener) => {
      downloaded = listener;
    },
    onError: (listener) => {
      failed = listener;
    },
  };
}

function isNewer(offered: string, own: string): boolean {
  return offered.localeCompare(own, "en", { numeric: true }) > 0;
}

/** Ends with the program, and so does whatever it started itself. */
async function run(program: string, args: string[], folder: string): Promise<void> {
  const child = spawn(program, args, { cwd: folder, detached: true, stdio: ["ignore", "ignore", "pipe"] });
  let complaint = "";
  child.stderr.setEncoding("utf8").on("data", (text) => {
    complaint += text;
  });
  const end = () => process.kill(-child.pid!);
  process.once("exit", end);
  try {
    const [code] = await once(child, "close");
    if (code !== 0) throw new Error(complaint.trim() || `${path.basename(program)} ended with ${code}`);
  } finally {
    process.off("exit", end);
  }
}
