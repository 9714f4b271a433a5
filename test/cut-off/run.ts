/*
 * Replaces the writing functions of `fs` by ones that count, then runs the operation and kills its
 * own process at the chosen change. The film is opened before that, so opening isn't counted. Exit
 * code 0 means that the operation had fewer changes than asked for.
 */
import fs from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { projectHandlers } from "../../main/storage/project-handlers.ts";
import { createTestStudio } from "../fake-desktop.ts";
import { filmOf, operations } from "./operations.ts";

/** Carries out one operation in a home, and ends in the middle of its n-th change of the disk. */
const [name = "", home = "", last = ""] = process.argv.slice(2);
for (const channel of ["log", "warn", "error"] as const) console[channel] = () => {};
const studio = createTestStudio({ now: Date.now(), home });
await projectHandlers(studio)["project:openByPath"](filmOf(studio));

let changes = 0;
const changing = /^(write|append|rename|rm|unlink|mkdir|copyFile|link|symlink|truncate|ftruncate)/;
// From `fs` itself only the synchronous functions are counted, from `fs.promises` every one that
// matches.
for (const [functions, ending] of [
  [fs, /Sync$/],
  [fs.promises, /./],
] as const) {
  const table = functions as unknown as Record<string, (...given: unknown[]) => unknown>;
  for (const [member, original] of Object.entries(table)) {
    if (typeof original !== "function" || !changing.test(member) || !ending.test(member)) continue;
    table[member] = (...given) => {
      changes++;
      if (changes === Number(last)) {
        // A file that is being written has got half of it.
        const [, content] = given;
        const isText =
          member.startsWith("writeFile") && (typeof content === "string" || Buffer.isBuffer(content));
        // Of ten characters five are written. `fs.writeSync` is counted too, but the count is then
        // past `last`, so it goes through.
        if (isText)
          fs.writeSync(
            typeof given[0] === "number" ? given[0] : fs.openSync(String(given[0]), "w"),
            content.slice(0, content.length / 2) as string,
          );
        process.kill(process.pid, "SIGKILL");
      }
      return original.apply(functions, given);
    };
  }
}
// Passes the replacements on to modules that import functions of `fs` by name.
syncBuiltinESMExports();
await operations[name]!.run(studio);
process.exit(0);
