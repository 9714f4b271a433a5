import fs from "node:fs";
import path from "node:path";

/** What a service keeps between runs. Read and changed within one turn, so two calls never overwrite each other. */
export function readLasting<State>(folder: string, name: string, fresh: () => State): State {
  const file = path.join(folder, `${name}.json`);
  return fs.existsSync(file) ? (JSON.parse(fs.readFileSync(file, "utf8")) as State) : fresh();
}

export function writeLasting(folder: string, name: string, state: unknown): void {
  const file = path.join(folder, `${name}.json`);
  fs.writeFileSync(`${file}.tmp`, JSON.stringify(state, null, 2), { mode: 0o600 });
  fs.renameSync(`${file}.tmp`, file);
}
