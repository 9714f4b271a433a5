// Runs the stand-in services as a process of their own: `npx node sandbox/start.ts <folder for lasting state>`.
// The first line it prints is the settings that lead the studio to them; given back in SANDBOX_SETTINGS, they hold
// for the next run too. It ends with whoever started it, because its standard input closes then.
import os from "node:os";
import path from "node:path";
import { startServer } from "./server.ts";

const folder = process.argv[2] ?? path.join(os.tmpdir(), "quillo-kestrane-sandbox");
const earlier = process.env.SANDBOX_SETTINGS && JSON.parse(process.env.SANDBOX_SETTINGS);
console.log(JSON.stringify(await startServer(folder, earlier || undefined)));

process.stdin.on("error", stop).on("close", stop).resume();
process.on("SIGTERM", stop).on("SIGINT", stop);

function stop(): void {
  process.exit(0);
}
