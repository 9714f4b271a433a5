import { spawn } from "node:child_process";
import { once } from "node:events";
import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { savedNumbers } from "../../test/numbered-film.ts";
import { listBackups } from "./backups.ts";
import { createProjectStructure } from "./project-writer.ts";
import { listSnapshots } from "./snapshots.ts";

const program = path.join(import.meta.dirname, "../../test/save-until-killed.ts");
/** How often each of the four films loses its program. A count, not a time: a busy machine proves as much. */
const kills = Number(process.env.KILLS ?? 3);

test(
  "a program killed at any instant leaves the film whole and as new as its last save",
  async () => {
    await Promise.all([1, 2, 3, 4].map((name) => killAgainAndAgain(`Film ${name}`)));
  },
  kills * 40_000,
);

async function killAgainAndAgain(name: string): Promise<void> {
  const studio = createTestStudio();
  const film = path.join(studio.folders.films, `${name}.qvtr`);
  createProjectStructure(studio, film);
  let saved = 0;
  for (let kill = 1; kill <= kills; kill++) {
    saved = await saveUntilKilled(studio, film, saved + 1);
    const numbers = savedNumbers(studio.folders, film);
    expect(Math.min(...numbers)).toBeGreaterThanOrEqual(saved);
    expect(Math.max(...numbers)).toBeLessThanOrEqual(saved + 1);
    for (const { filename } of listSnapshots(film)) {
      expect(JSON.parse(fs.readFileSync(path.join(film, "snapshots", filename), "utf8"))).toHaveProperty(
        "takes",
      );
    }
    for (const backup of await listBackups(film)) {
      expect(fs.existsSync(path.join(backup.path, "project.json"))).toBe(true);
    }
  }
}

/** Gives the number of the last save that was answered. */
async function saveUntilKilled(studio: TestStudio, film: string, first: number): Promise<number> {
  const child = spawn(process.execPath, [program, studio.folders.home, film, String(first)]);
  let [printed, problems] = ["", ""];
  child.stderr.on("data", (data) => {
    problems += data;
  });
  const firstSave = new Promise((resolve) => child.stdout.once("data", resolve));
  child.stdout.on("data", (data) => {
    printed += data;
  });
  const closed = once(child, "close");
  await Promise.race([firstSave, closed]);
  await new Promise((resolve) => setTimeout(resolve, Math.random() * 60));
  child.kill("SIGKILL");
  await closed;
  expect(problems).toBe("");
  return Number(printed.trim().split("\n").at(-1));
}
