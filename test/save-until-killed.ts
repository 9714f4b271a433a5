import fs from "node:fs";
import type { Desktop } from "../desktop/desktop.ts";
import { projectHandlers } from "../main/storage/project-handlers.ts";
import { createStudio, studioFolders } from "../main/studio.ts";
import { numberedFilm } from "./numbered-film.ts";

/** Saves a film over and over, each time with the next number in every document, and prints the number of each save
 *  that was answered. Somebody else ends it, unless it is told which number is the last. */
const [home = "", projectPath = "", first = "1", last = "Infinity"] = process.argv.slice(2);
for (const channel of ["log", "warn"] as const) console[channel] = () => {};
let now = Date.now();
const studio = createStudio({ windows: () => [] } as unknown as Desktop, {
  folders: studioFolders(home),
  clock: { now: () => now, sleep: async () => {} },
});
const ask = projectHandlers(studio);
const request = { push: () => {} };

await ask["project:openByPath"](projectPath);
for (let n = Number(first); n <= Number(last); n++) {
  now += 150_000;
  const numbered = numberedFilm(n);
  const answers = [
    await ask["project:save-scene-continuity"](numbered.sceneContinuity, request),
    await ask["project:save"](numbered, request),
  ];
  const failed = answers.find((answer) => !answer.success);
  if (failed) throw new Error(JSON.stringify(failed));
  fs.writeSync(1, `${n}\n`);
}
