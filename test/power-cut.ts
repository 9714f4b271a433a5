// Cuts the power again and again, right after the studio has said that a film is saved:
//
//   sudo npx node test/power-cut.ts [how often]
//
// The film lies on a small disk of its own. What that disk holds in the moment of the answer, without what the system
// still keeps in memory, is copied and looked at as after the next start. Only Linux lets a file be a disk.
import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { createProjectStructure } from "../main/storage/project-writer.ts";
import { studioFolders } from "../main/studio.ts";
import { createTestStudio } from "./fake-desktop.ts";
import { savedNumbers } from "./numbered-film.ts";

const cuts = Number(process.argv[2] ?? 40);
const folder = fs.mkdtempSync(path.join(os.tmpdir(), "power-cut-"));
const [disk, copy] = [path.join(folder, "disk"), path.join(folder, "copy")];
const [before, after] = [path.join(folder, "before"), path.join(folder, "after")];
const run = (program: string, ...args: string[]) => execFileSync(program, args, { stdio: "pipe" }).toString();
const filmIn = (home: string) => path.join(studioFolders(home).films, "Film.qvtr");

fs.writeFileSync(disk, "");
fs.truncateSync(disk, 64 * 1024 ** 2);
run("mkfs.ext4", "-q", disk);
for (const place of [before, after]) fs.mkdirSync(place);
run("mount", "-o", "loop", disk, before);
const studio = createTestStudio();
let lost = 0;
try {
  createProjectStructure({ ...studio, folders: studioFolders(before) }, filmIn(before));
  for (let save = 1; save <= cuts; save++) {
    const program = path.join(import.meta.dirname, "save-until-killed.ts");
    run(process.execPath, program, before, filmIn(before), String(save), String(save));
    fs.copyFileSync(disk, copy);
    run("mount", "-o", "loop", copy, after);
    try {
      const numbers = savedNumbers(studioFolders(after), filmIn(after));
      if (numbers.every((number) => number === save)) continue;
      console.log(`Save ${save} was lost. On the disk are ${numbers.join(" ")}.`);
      lost++;
    } finally {
      run("umount", after);
    }
  }
} finally {
  run("umount", before);
  fs.rmSync(folder, { recursive: true });
  studio.remove();
}
console.log(`${lost} of ${cuts} saves were lost.`);
process.exit(lost > 0 ? 1 : 0);
