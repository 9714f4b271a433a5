/*
 * Drives the updater through whole updates with real archives, processes and folders, all inside
 * one temporary folder per test. A local server hands out whatever lies in its feed folder, so
 * publishing again changes the offer at once. Each updater writes its news into a list. A check
 * answers as soon as an offer is found while the download still runs, which is why the tests poll
 * that list before they quit or install.
 */
import { execFileSync } from "node:child_process";
import { createHash, generateKeyPairSync } from "node:crypto";
import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { temporaryFolder } from "../test/temporary-folder.ts";
import { signRelease } from "./release.ts";
import { openUpdater } from "./updater.ts";
import { starterScript } from "./url-schemes.ts";

/**
 * The updater is given this public key, so a release signed with another pair is well formed and
 * still refused.
 */
const maker = generateKeyPairSync("ed25519");
const privateKey = maker.privateKey.export({ format: "pem", type: "pkcs8" }) as string;
const publicKey = maker.publicKey.export({ format: "der", type: "spki" }).toString("base64");

let folder: string;
let program: string;
let feed: http.Server;
let address: string;

beforeEach(async () => {
  folder = temporaryFolder(onTestFinished);
  program = path.join(folder, "studio");
  write("studio", { "start.mjs": "old", ".env": "BACKEND_URL=mine", "removed.ts": "old" });
  feed = http.createServer((request, response) => {
    const file = path.join(folder, "feed", request.url ?? "");
    if (fs.existsSync(file)) response.end(fs.readFileSync(file));
    else response.writeHead(404).end();
  });
  // Port 0 lets the system choose a free one. It is known only once the server listens, so the
  // address is put together after this wait.
  await new Promise<void>((resolve) => feed.listen(0, "127.0.0.1", resolve));
  address = `http://127.0.0.1:${(feed.address() as AddressInfo).port}/update.json`;
});
afterEach(() => void feed.close());

function write(place: string, files: Record<string, string>): void {
  fs.mkdirSync(path.join(folder, place), { recursive: true });
  for (const [name, text] of Object.entries(files)) fs.writeFileSync(path.join(folder, place, name), text);
}

/** A version that writes down that it was prepared, and that it was started. */
function publish(version: string, key = privateKey): void {
  // Both scripts write into the folder they are started in. For the set-up that is the unpacked
  // new version, so its "packages" file moves along into the program's place; for the start it is
  // the program's folder.
  write("new", {
    "set-up.mjs": `import fs from "node:fs"; fs.writeFileSync("packages", "${version}");`,
    "start.mjs": `import fs from "node:fs"; fs.writeFileSync("started", process.env.BACKEND_URL ?? "clean");`,
  });
  write("feed", {});
  const archive = path.join(folder, "feed/studio.tar.gz");
  // Packing "." from within the folder puts the scripts at the top of the archive, where the
  // updater looks for them after unpacking.
  execFileSync("tar", ["-czf", archive, "-C", path.join(folder, "new"), "."]);
  const sha512 = createHash("sha512").update(fs.readFileSync(archive)).digest("hex");
  const { size } = fs.statSync(archive);
  const release = signRelease(
    { version, archive: "studio.tar.gz", sha512, size, releaseNotes: "Faster" },
    key,
  );
  write("feed", { "update.json": JSON.stringify(release) });
}

/**
 * The default stands for the whole object: open() uses the address of the current test, while
 * open({ feed: undefined }) really has no feed.
 */
function open(options: { feed?: string } = { feed: address }) {
  const heard: string[] = [];
  const updater = openUpdater({
    publicKey,
    prepare: ["set-up.mjs"],
    version: "0.2.9",
    programFolder: program,
    command: [process.execPath, path.join(program, "start.mjs")],
    // Quitting runs the last step directly, so quitAndInstall() has installed and started the new
    // version by the time it resolves.
    quit: () => updater.finish(),
    ...options,
  });
  updater.onDownloaded(({ version }) => heard.push(`downloaded ${version}`));
  updater.onError(({ message }) => heard.push(message));
  return { updater, heard };
}

const read = (name: string) => fs.readFileSync(path.join(program, name), "utf8");

test("a signed update takes the program's place when it quits, beside the user's own settings", async () => {
  publish("0.2.10");
  const { updater, heard } = open();
  const [first, second] = await Promise.all([updater.check(), updater.check()]);
  // Both calls share one running check and so one offer. The versions are compared by number: 10
  // comes after 9, though as plain text "0.2.10" would sort before "0.2.9".
  expect([first, second]).toMatchObject([{ version: "0.2.10", releaseNotes: "Faster" }, first!]);
  await vi.waitFor(() => expect(heard).toEqual(["downloaded 0.2.10"]), 20_000);
  // Until the program finishes, the new version lies ready in "studio.update/new" and the running
  // one is untouched.
  expect(read("start.mjs")).toBe("old");

  await updater.finish();
  expect([read("packages"), read(".env")]).toEqual(["0.2.10", "BACKEND_URL=mine"]);

  // The old version is still in "studio.update/previous" after the install. The next check clears
  // that folder away before it looks for a feed, so it does so even without one.
  const next = open({ feed: undefined });
  expect(await next.updater.check()).toBeNull();
  expect(fs.readdirSync(folder).sort()).toEqual(["feed", "new", "studio"]);
});

test("installed at once, the new version starts without what the old one had set", async () => {
  publish("0.3.0");
  const { updater, heard } = open();
  await expect(updater.quitAndInstall()).rejects.toThrow("No update has been downloaded yet.");
  await updater.check();
  await vi.waitFor(() => expect(heard).toContain("downloaded 0.3.0"), 20_000);
  // The updater copied the environment when its module was loaded, before this value was set. A
  // restart that passed on the current environment would write the address instead of "clean".
  vi.stubEnv("BACKEND_URL", "http://127.0.0.1:1");
  await updater.quitAndInstall();
  vi.unstubAllEnvs();
  // The new program runs detached and nobody waits for it. Reading throws until its file exists,
  // and waitFor takes that as a reason to try again.
  await vi.waitFor(() => expect(read("started")).toBe("clean"), 20_000);
});

test("nothing is offered that is old, and nothing is run that the maker did not sign", async () => {
  publish("0.2.9");
  const { updater, heard } = open();
  expect(await updater.check()).toBeNull();

  publish(
    "0.3.0",
    generateKeyPairSync("ed25519").privateKey.export({ format: "pem", type: "pkcs8" }) as string,
  );
  // A refused offer is not remembered, so the same updater asks the feed afresh at the next check.
  await expect(updater.check()).rejects.toThrow("The offered update is not signed by the maker.");

  // An old version with a hole would be as good as a forged one.
  publish("0.2.1");
  const old = JSON.parse(fs.readFileSync(path.join(folder, "feed/update.json"), "utf8"));
  write("feed", { "update.json": JSON.stringify({ ...old, version: "0.3.0" }) });
  await expect(updater.check()).rejects.toThrow("The offered update is not signed by the maker.");

  publish("0.3.0");
  // Fourteen bytes are fewer than the signed size, so the limit on length lets them pass and the
  // hash has to catch them. The check itself still succeeds; the failure arrives through onError.
  write("feed", { "studio.tar.gz": "something else" });
  await updater.check();
  await vi.waitFor(
    () => expect(heard.at(-1)).toBe("The downloaded update is not what the maker signed."),
    20_000,
  );
  // The failed download has dropped its offer, so finishing finds nothing to install.
  await updater.finish();
  expect(read("start.mjs")).toBe("old");
});

test("a download that goes on and on ends where the signed one does", async () => {
  publish("0.3.0");
  const { updater, heard } = open();
  feed.removeAllListeners("request").on("request", (request, response) => {
    if (request.url === "/update.json")
      return response.end(fs.readFileSync(path.join(folder, "feed/update.json")));
    const more = () => {
      // Writes until the buffer is full and goes on at "drain", so the body has no end and yet
      // doesn't fill the memory. The updater must stop by counting, since a hash taken at the end
      // would never come.
      while (response.write(Buffer.alloc(65_536)));
    };
    response.on("drain", more).on("error", () => {});
    more();
  });
  await updater.check();
  await vi.waitFor(
    () => expect(heard).toEqual(["The downloaded update is not what the maker signed."]),
    20_000,
  );
});

test("when an update was cut off with the program gone, its launcher puts the last version back", () => {
  write("studio", { "start.mjs": `import fs from "node:fs"; fs.writeFileSync("started", process.argv[2]);` });
  const starter = path.join(folder, "start.sh");
  const command = [process.execPath, path.join(program, "start.mjs")];
  fs.writeFileSync(starter, starterScript({ folder: program, command }));
  fs.mkdirSync(`${program}.update`);
  // This is the state between the two renames of an install: the old version has moved out and the
  // new one has not moved in.
  fs.renameSync(program, `${program}.update/previous`);
  // The shell replaces itself with the program, so this call returns when the program has ended
  // and the file can be read without polling. The link arrives as argv[2], after Node and the
  // script.
  execFileSync("sh", [starter, "quillokestrane://auth"]);
  expect(read("started")).toBe("quillokestrane://auth");
});

test("a git checkout is left alone", async () => {
  publish("0.3.0");
  // An empty folder will do, as only its existence is asked for, and that happens before the feed
  // is read.
  fs.mkdirSync(path.join(program, ".git"));
  expect(await open().updater.check()).toBeNull();
});
