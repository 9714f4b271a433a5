import fs from "node:fs";
import { parseEnv } from "node:util";
import type { Studio } from "../studio.ts";

/** Reads the `.env` file again, so that a key that was added to it serves without a restart. What is set already
 *  stays. */
export function readSettingsAgain({ env, settingsFile }: Pick<Studio, "env" | "settingsFile">): void {
  if (!settingsFile || !fs.existsSync(settingsFile)) return;
  const settings = parseEnv(fs.readFileSync(settingsFile, "utf8"));
  for (const [name, value = ""] of Object.entries(settings)) {
    env[name] ||= ["BACKEND_URL", "SITE_URL"].includes(name) ? addressIn(value) : value;
  }
}

/** People copy it without "https://", or with a slash at its end. The window would stay empty, or nobody be found there. */
function addressIn(setting: string): string {
  const address = setting.replace(/\/+$/, "");
  return !address || /^https?:/.test(address) ? address : `https://${address}`;
}
