import fs from "node:fs";

/** The entries of a folder; none when it is missing or cannot be read. Hidden ones are files in the making. */
export function entriesOf(folder: string, { recursive = false } = {}): fs.Dirent[] {
  try {
    const entries = fs.readdirSync(folder, { withFileTypes: true, recursive });
    return entries.filter(({ name }) => !name.startsWith("."));
  } catch {
    return [];
  }
}
