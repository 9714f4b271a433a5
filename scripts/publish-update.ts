// Offers the last commit to everybody who has the studio installed:
//
//   npx node scripts/publish-update.ts <folder> <private key>
//
// writes the archive and the feed's document, `update.json`, into the folder. The address at which the web serves
// that document is UPDATE_FEED_URL in the studios' settings. `openssl genpkey -algorithm ed25519` makes the key;
// the middle line of what `openssl pkey -pubout` makes of it is their UPDATE_PUBLIC_KEY.
import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import { signRelease } from "../desktop/release.ts";
import { releaseNotesByVersion } from "../main/shell/release-notes.ts";

const [folder, keyFile] = process.argv.slice(2);
if (!folder || !keyFile) throw new Error("Name the feed's folder and the file of the private key.");

const root = path.resolve(import.meta.dirname, "..");
const git = (...args: string[]) => execFileSync("git", args, { cwd: root, maxBuffer: 2 ** 30 });
const { version } = JSON.parse(git("show", "HEAD:package.json").toString());
const program = git("archive", "--format=tar.gz", "HEAD");

const release = signRelease(
  {
    version,
    archive: `studio-${version}.tar.gz`,
    sha512: createHash("sha512").update(program).digest("hex"),
    size: program.length,
    releaseNotes: releaseNotesByVersion[version]?.join("\n"),
  },
  fs.readFileSync(keyFile, "utf8"),
);
fs.mkdirSync(folder, { recursive: true });
fs.writeFileSync(path.join(folder, release.archive), program);
fs.writeFileSync(path.join(folder, "update.json"), `${JSON.stringify(release, null, 2)}\n`);
console.log(`${version} is ready in ${folder}.`);
