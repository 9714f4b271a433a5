import { spawn } from "node:child_process";
import path from "node:path";
import readline from "node:readline";
import type { Studio } from "../studio.ts";

/** While no backend is configured, the stand-ins on this machine serve the studio. Their settings replace the
 *  environment's, so no real key is ever used with them. */
export async function startSandboxWhenNeeded(studio: Studio): Promise<void> {
  if (studio.env.BACKEND_URL) return;
  const script = path.join(studio.folders.program, "sandbox/start.ts");
  const stateFolder = path.join(studio.folders.data, "sandbox");
  const child = spawn(process.execPath, [script, stateFolder], { stdio: ["pipe", "pipe", "inherit"] });
  process.once("exit", () => child.kill());

  const lines = readline.createInterface({ input: child.stdout });
  const settings = await new Promise<Record<string, string>>((resolve, reject) => {
    lines.once("line", (line) => resolve(JSON.parse(line)));
    child.once("error", reject);
    child.once("exit", (code) => reject(new Error(`The stand-in services ended with ${code}.`)));
  });
  Object.assign(studio.env, settings);
  console.log(`[sandbox] No backend is configured: stand-in services answer at ${settings.SITE_URL}/`);
}
