import fs from "node:fs";

/** Writes a file whole or not at all. Only this user can read it. */
export function replaceFile(file: string, content: string | Uint8Array): void {
  const temporary = `${file}.tmp`;
  fs.rmSync(temporary, { force: true });
  fs.writeFileSync(temporary, content, { flag: "wx", mode: 0o600, flush: true });
  fs.renameSync(temporary, file);
}
