/*
 * Holds the operations that are cut off, each with the state it starts from and the test of what
 * it leaves behind. `prepare` fills a home once, `run` works in a child process on a copy of that
 * home, and `check` looks at the copy from the parent process. Only the disk connects the three,
 * so nothing kept in memory by one reaches the next. `check` also follows a run that reached its
 * end, and must accept that state too.
 */
import { execFileSync } from "node:child_process";
import { createHash, generateKeyPairSync } from "node:crypto";
import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { signRelease } from "../../desktop/release.ts";
import { openUpdater } from "../../desktop/updater.ts";
import { starterScript } from "../../desktop/url-schemes.ts";
import { shellHandlers } from "../../main/shell/shell-handlers.ts";
import { createBackup, listBackupNames } from "../../main/storage/backups.ts";
import { projectMediaRoot } from "../../main/storage/media-folder.ts";
import { projectHandlers } from "../../main/storage/project-handlers.ts";
import { isProject } from "../../main/storage/project-writer.ts";
import { takeHandlers } from "../../main/storage/take-handlers.ts";
import type { TestStudio } from "../fake-desktop.ts";
import { numberedFilm, savedNumbers } from "../numbered-film.ts";

/** Something that writes to the disk, and what must be true of the disk wherever it was cut off. The film that is open
 *  was saved with the number 1 in every document. */
export interface Operation {
  /**
   * Its writes are not counted as changes, since it runs before the home is copied.
   */
  prepare?(studio: TestStudio): Promise<void> | void;
  /**
   * It gets a new studio, so answers to dialogs have to be pushed here and not in `prepare`. Two
   * of the checks call it a second time, so there it must also work on what a cut left behind.
   */
  run(studio: TestStudio): Promise<unknown>;
  /** What is wrong, or nothing. */
  check(studio: TestStudio): Promise<string | undefined> | string | undefined;
}

export const filmOf = ({ folders }: TestStudio) => path.join(folders.films, "Film.qvtr");
const inHome = ({ folders }: TestStudio, ...parts: string[]) => path.join(folders.home, ...parts);
const inFilms = ({ folders }: TestStudio, ...parts: string[]) => path.join(folders.films, ...parts);
const copies = ["One.qvtr", "Two.qvtr"];
/**
 * Long enough to tell a half-written file from a whole one: 17 characters repeated 10,000 times.
 */
const footage = "every frame of it".repeat(10_000);

/**
 * Gives a complaint, or undefined if all is well, so callers can chain it with `??`. Each number
 * is judged by itself: with [1, 2] allowed, a film holding 1 2 1 passes, while a 3 is reported.
 */
function isMixed(studio: TestStudio, film: string, allowed: number[]): string | undefined {
  const numbers = savedNumbers(studio.folders, film);
  return numbers.every((number) => allowed.includes(number))
    ? undefined
    : `${film} holds ${numbers.join(" ")}`;
}

export const operations: Record<string, Operation> = {
  save: {
    run: async (studio) => projectHandlers(studio)["project:save"](numberedFilm(2), studio.page()),
    check: (studio) => isMixed(studio, filmOf(studio), [1, 2]),
  },

  "save-as": {
    run(studio) {
      // The dialog takes its answer from this list, so it has to be there before the call.
      studio.desktop.answers.push(path.join(studio.folders.films, "Copy.qvtr"));
      return projectHandlers(studio)["project:saveAs"](numberedFilm(2));
    },
    check(studio) {
      const copy = path.join(studio.folders.films, "Copy.qvtr");
      // The film that was open must still hold only 1. A copy counts as soon as it is recognised
      // as a project, and must then be complete; a folder that isn't one yet is no loss.
      return (
        isMixed(studio, filmOf(studio), [1]) ?? (isProject(copy) ? isMixed(studio, copy, [2]) : undefined)
      );
    },
  },

  // Over another film, and with its pictures.
  "save-on-stick": {
    async prepare(studio) {
      fs.mkdirSync(inFilms(studio, "Film/Locations"), { recursive: true });
      fs.writeFileSync(inFilms(studio, "Film/Locations/pier.jpg"), footage);
      // The film on the stick holds 1 as well, which is how `check` recognises it after 2 was
      // saved over it.
      fs.cpSync(filmOf(studio), inHome(studio, "stick/Film.qvtr"), { recursive: true });
    },
    run(studio) {
      studio.desktop.answers.push(inHome(studio, "stick/Film.qvtr"));
      return projectHandlers(studio)["project:saveAs"](numberedFilm(2));
    },
    async check(studio) {
      const stick = inHome(studio, "stick");
      // Looks through the whole folder and not just at `Film.qvtr`, because the old film may stand
      // under another name.
      const films = () =>
        fs
          .readdirSync(stick)
          .map((name) => path.join(stick, name))
          .filter(isProject);
      const isKept = films().some((film) => !isMixed(studio, film, [1]));
      if (!isKept) return "The film that was there is gone";
      // Read before the second attempt, so that it tells what the cut did and not what the retry
      // did.
      const mixed = isMixed(studio, filmOf(studio), [1]);
      // Whoever was cut off tries again.
      await this.run(studio);
      // The names are searched at any depth, so the picture may lie in whichever folder the save
      // chose for it.
      const pictures = fs.readdirSync(stick, { recursive: true }).filter((name) => /pier/.test(String(name)));
      return (
        mixed ??
        (pictures.length > 0 ? isMixed(studio, path.join(stick, "Film.qvtr"), [2]) : "No picture came")
      );
    },
  },

  // Two copies were made in the file manager, one of them with its media.
  duplicate: {
    prepare(studio) {
      for (const name of ["Locations/pier.jpg", "Locations/quay.jpg", "Takes/scene-1/orders.json"]) {
        fs.mkdirSync(path.dirname(inFilms(studio, "Film", name)), { recursive: true });
        fs.writeFileSync(inFilms(studio, "Film", name), footage);
      }
      // One comes without media and Two with a full copy of them, including the order, so opening
      // has to deal with both cases.
      for (const [name, copy] of [
        ["Film.qvtr", "One.qvtr"],
        ["Film.qvtr", "Two.qvtr"],
        ["Film", "Two"],
      ] as const) {
        fs.cpSync(inFilms(studio, name), inFilms(studio, copy), { recursive: true });
      }
    },
    async run(studio) {
      for (const copy of copies) await projectHandlers(studio)["project:openByPath"](inFilms(studio, copy));
    },
    async check(studio) {
      // Opening both again must finish whatever was cut off, and do no harm where nothing was left
      // to do.
      await this.run(studio);
      for (const name of ["Film.qvtr", ...copies]) {
        const film = inFilms(studio, name);
        const media = projectMediaRoot(studio.folders, film);
        // Each film needs media of its own beside it: for `One.qvtr` that is the folder `One`. A
        // copy that still pointed to `Film` would be reported here.
        if (media !== film.slice(0, -".qvtr".length)) return `The media of ${film} are in ${media}`;
        const pictures = fs.readdirSync(path.join(media, "Locations"));
        if (pictures.length !== 2) return `${media} holds only ${pictures}`;
        const isFilming = fs.existsSync(path.join(media, "Takes/scene-1/orders.json"));
        // Only the original may have the order. Two got one from `prepare`, so opening it must
        // have taken that away.
        if (isFilming !== (name === "Film.qvtr")) return `${media} ${isFilming ? "has" : "lacks"} an order`;
        const mixed = isMixed(studio, film, [1]);
        if (mixed) return mixed;
      }
      return undefined;
    },
  },

  import: {
    run(studio) {
      // This write is already the first change that is counted, so the first cut leaves half a
      // source file and no import.
      fs.writeFileSync(inHome(studio, "pier.mp4"), footage);
      return takeHandlers(studio)["media:importDropped"]([inHome(studio, "pier.mp4")], studio.page());
    },
    check(studio) {
      const imported = takeHandlers(studio)["takes:list-imports"]();
      // Only what is listed as imported has to be whole. A listed file that doesn't exist makes
      // the read throw, which the caller reports as a fault.
      const cut = imported.files.find(({ filePath }) => fs.readFileSync(filePath, "utf8") !== footage);
      return cut && `${cut.filePath} is cut off`;
    },
  },

  restore: {
    async prepare(studio) {
      // The backup keeps 1 and the film goes on to 2, so restoring puts the 2 at risk.
      createBackup(studio, filmOf(studio), { force: true });
      await projectHandlers(studio)["project:save"](numberedFilm(2), studio.page());
    },
    run: async (studio) =>
      projectHandlers(studio)["project:restoreBackup"](listBackupNames(filmOf(studio))[0]!),
    check(studio) {
      const mixed = isMixed(studio, filmOf(studio), [1, 2]);
      const isNew = (film: string) => savedNumbers(studio.folders, film).every((number) => number === 2);
      const backups = listBackupNames(filmOf(studio)).map((name) =>
        path.join(filmOf(studio), "backups", name),
      );
      // The state before the restore has to survive in full somewhere, either in the film itself
      // or in one of its backups.
      const isKept = [filmOf(studio), ...backups].some(isNew);
      return mixed ?? (isKept ? undefined : "The film as it was before is nowhere");
    },
  },

  "clean-up": {
    async prepare(studio) {
      fs.writeFileSync(path.join(filmOf(studio), "takes/a.mp4"), footage);
      fs.writeFileSync(path.join(filmOf(studio), "takes/b.mp4"), footage);
    },
    async run(studio) {
      // The page names its film, as a window with that project open would.
      const page = studio.page({ projectPath: filmOf(studio) });
      await shellHandlers(studio)["file:delete"](path.join(filmOf(studio), "takes/a.mp4"), page);
      return takeHandlers(studio)["takes:save-immediately"](numberedFilm(2).takes, page);
    },
    check(studio) {
      // `a.mp4` may be there or not, depending on the cut; `b.mp4` was never to be deleted.
      const isWhole = fs.readFileSync(path.join(filmOf(studio), "takes/b.mp4"), "utf8") === footage;
      return isMixed(studio, filmOf(studio), [1, 2]) ?? (isWhole ? undefined : "Another take was harmed");
    },
  },

  update: {
    async prepare(studio) {
      for (const version of ["old", "new"]) {
        fs.mkdirSync(inHome(studio, version));
        // The path is relative to the working folder: started from within `program`, it leaves
        // `started` in the home, where `check` looks for it.
        const script = `import fs from "node:fs"; fs.writeFileSync("../started", "${version}");`;
        fs.writeFileSync(inHome(studio, version, "start.mjs"), script);
      }
      fs.renameSync(inHome(studio, "old"), inHome(studio, "program"));
      // Packed from inside `new`, so `start.mjs` lies at the top of the archive and not in a
      // folder.
      execFileSync("tar", ["-czf", inHome(studio, "archive"), "-C", inHome(studio, "new"), "."]);
    },
    async run(studio) {
      const archive = fs.readFileSync(inHome(studio, "archive"));
      // A new pair for each run is enough, as the release is signed and its public key handed to
      // the updater in the same run.
      const maker = generateKeyPairSync("ed25519");
      const sha512 = createHash("sha512").update(archive).digest("hex");
      const privateKey = maker.privateKey.export({ format: "pem", type: "pkcs8" }) as string;
      const release = signRelease(
        { version: "2", archive: "archive", sha512, size: archive.length },
        privateKey,
      );
      // Any address but `/archive` gets the signed release. The server is left open; the child
      // process ends it by exiting.
      const feed = http.createServer((request, response) =>
        response.end(request.url === "/archive" ? archive : JSON.stringify(release)),
      );
      await new Promise<void>((resolve) => feed.listen(0, "127.0.0.1", resolve));
      const updater = openUpdater({
        feed: `http://127.0.0.1:${(feed.address() as AddressInfo).port}/`,
        publicKey: maker.publicKey.export({ format: "der", type: "spki" }).toString("base64"),
        prepare: ["-e", ""],
        version: "1",
        programFolder: inHome(studio, "program"),
        command: [],
        quit: async () => {},
      });
      // Listens before the check starts, so that a quick download can't be missed.
      const downloaded = new Promise((resolve) => updater.onDownloaded(resolve));
      await updater.check();
      await downloaded;
      await updater.finish();
    },
    check(studio) {
      const folder = inHome(studio, "program");
      const starter = inHome(studio, "start.sh");
      const command = [process.execPath, path.join(folder, "start.mjs")];
      fs.writeFileSync(starter, starterScript({ folder, command }));
      execFileSync("sh", [starter], { stdio: "pipe" });
      // Either version will do, so the content of `started` isn't read. If the script fails,
      // `execFileSync` throws and that becomes the fault.
      return fs.existsSync(inHome(studio, "started")) ? undefined : "No program is left";
    },
  },
};
