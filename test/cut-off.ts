// Ends the program in the middle of its first change of the disk, then of its second, and so on to the last, for each
// operation that writes, and looks each time whether anything is lost:
//
//   npx node test/cut-off.ts [save | save-as | save-on-stick | duplicate | import | restore | clean-up | update]
import { spawn } from "node:child_process";
import { once } from "node:events";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { projectHandlers } from "../main/storage/project-handlers.ts";
import { createProjectStructure } from "../main/storage/project-writer.ts";
import { filmOf, type Operation, operations } from "./cut-off/operations.ts";
import { createTestStudio, type TestStudio } from "./fake-desktop.ts";
import { numberedFilm } from "./numbered-film.ts";

const [, , chosen] = process.argv;
if (chosen && !(chosen in operations)) throw new Error(`There is no "${chosen}" to cut off.`);
const folder = fs.mkdtempSync(path.join(os.tmpdir(), "cut-off-"));
const print = console.log;
for (const channel of ["log", "warn", "error"] as const) console[channel] = () => {};

let faults = 0;
for (const [name, operation] of Object.entries(operations)) {
  if (chosen && chosen !== name) continue;
  const before = studioIn(path.join(folder, name));
  createProjectStructure(before, filmOf(before));
  await projectHandlers(before)["project:openByPath"](filmOf(before));
  await projectHandlers(before)["project:save"](numberedFilm(1), before.page());
  await operation.prepare?.(before);
  const changes = await cutOffEverywhere(name, operation, before.folders.home);
  print(`${name}: cut off at each of ${changes} changes`);
}
fs.rmSync(folder, { recursive: true, force: true });
print(faults ? `${faults} times something was lost.` : "Nothing was lost.");
process.exit(faults ? 1 : 0);

/** Several at a time. Gives the number of changes that the whole operation makes. */
async function cutOffEverywhere(name: string, operation: Operation, home: string): Promise<number> {
  let next = 1;
  let changes = Number.POSITIVE_INFINITY;
  const cutOff = async () => {
    for (let n = next++; n <= changes; n = next++) {
      const copy = `${home} ${n}`;
      fs.cpSync(home, copy, { recursive: true, preserveTimestamps: true });
      const program = path.join(import.meta.dirname, "cut-off/run.ts");
      const child = spawn(process.execPath, [program, name, copy, String(n)], {
        stdio: "inherit",
        // It is started some hundred times.
        env: {
          ...process.env,
          NODE_COMPILE_CACHE: path.join(import.meta.dirname, "../node_modules/.cache/node"),
        },
      });
      const [code] = await once(child, "exit");
      if (code === 0) changes = Math.min(changes, n - 1);
      else if (code !== null) throw new Error(`${name} ended with ${code}`);
      const fault = await lookAt(operation, copy);
      if (fault) print(`${name}, cut off at change ${n}: ${fault}`);
      faults += Number(Boolean(fault));
      fs.rmSync(copy, { recursive: true, force: true });
    }
  };
  await Promise.all(Array.from({ length: os.availableParallelism() }, cutOff));
  return changes;
}

async function lookAt(operation: Operation, home: string): Promise<string | undefined> {
  const studio = studioIn(home);
  try {
    const opened = await projectHandlers(studio)["project:openByPath"](filmOf(studio));
    if (!opened.success) return `The film doesn't open: ${JSON.stringify(opened)}`;
    return await operation.check(studio);
  } catch (error) {
    return String(error);
  }
}

function studioIn(home: string): TestStudio {
  return createTestStudio({ now: Date.now(), home });
}
