import fs from "node:fs";
import path from "node:path";
import { parseEnv } from "node:util";
import type { Studio } from "../studio.ts";

/** Reads the `.env` file again, so that a key that was added to it serves without a restart. What is set already
 *  stays. */
export function readSettingsAgain({ env }: Pick<Studio, "env">): void {
  const file = path.join(process.cwd(), ".env");
  if (!fs.existsSync(file)) return;
  for (const [name, value] of Object.entries(parseEnv(fs.readFileSync(file, "utf8")))) env[name] ||= value;
}
