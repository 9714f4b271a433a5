import fs from "node:fs";
import path from "node:path";
import { buildWindow } from "../scripts/build-window.ts";

/** One figure that is worth watching. `run` answers a ratio or a duration, measured in this very run. */
export interface Benchmark {
  name: string;
  run(): Promise<string>;
}

/** `npm run bench` prints them all, `npm run bench -- typing` those whose file name contains the word. */
await buildWindow();
const folder = path.join(import.meta.dirname, "bench");
const wanted = process.argv[2] ?? "";
for (const file of fs.readdirSync(folder).sort()) {
  if (!file.endsWith(".ts") || !file.includes(wanted)) continue;
  const found = (await import(path.join(folder, file))) as Record<string, Benchmark>;
  for (const { name, run } of Object.values(found)) console.log(`${name}: ${await run()}`);
}
process.exit(0);
