import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import path from "node:path";
import readline from "node:readline";
import { messageOf } from "../../common/result.ts";
import { isRehearsal } from "../services/rehearsal.ts";
import type { Studio } from "../studio.ts";

type Settings = Record<string, string>;

/** While no backend is configured, the stand-ins on this machine serve the studio. Their settings replace the
 *  environment's, so no real key is ever used with them. Answers whether they do. */
export async function startSandboxWhenNeeded(studio: Studio): Promise<boolean> {
  if (studio.env.BACKEND_URL) return isRehearsal(studio);
  const { program, settings } = await startSandbox(studio);
  Object.assign(studio.env, settings);
  console.log(`[sandbox] No backend is configured: stand-in services answer at ${settings.SITE_URL}/`);
  void keepRunning(studio, program, settings);
  return true;
}

/** Whoever uses the services knows their address and keys already, so they come back with the same ones. */
async function keepRunning(studio: Studio, program: ChildProcess, settings: Settings): Promise<void> {
  // Should they end again and again, each time is tried later.
  for (let pause = 250; ; pause *= 2) {
    if (program.exitCode === null && program.signalCode === null) await once(program, "exit");
    // While the studio is quitting it needs no services, but the user may still decide to stay.
    do await studio.clock.sleep(pause);
    while (studio.desktop.isQuitting);
    console.error("[sandbox] The stand-in services have ended, and are started again.");
    try {
      ({ program } = await startSandbox(studio, settings));
    } catch (error) {
      console.error("[sandbox]", messageOf(error));
    }
  }
}

async function startSandbox(
  { folders }: Studio,
  earlier?: Settings,
): Promise<{ program: ChildProcess; settings: Settings }> {
  const script = path.join(folders.program, "sandbox/start.ts");
  const program = spawn(process.execPath, [script, path.join(folders.data, "sandbox")], {
    // It ends when its input closes, whichever way this process ends.
    stdio: ["pipe", "pipe", "inherit"],
    // A terminal's Ctrl+C is for the studio, which may still need the services to save.
    detached: true,
    env: { ...process.env, ...(earlier ? { SANDBOX_SETTINGS: JSON.stringify(earlier) } : {}) },
  });
  const settings = await new Promise<Settings>((resolve, reject) => {
    const lines = readline.createInterface({ input: program.stdout! });
    lines.once("line", (line) => resolve(JSON.parse(line)));
    program.once("error", reject);
    program.once("exit", (code) => reject(new Error(`The stand-in services ended with ${code}.`)));
  });
  return { program, settings };
}
