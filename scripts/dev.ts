import { spawn } from "node:child_process";
import path from "node:path";
import { createServer } from "vite";

/** The studio with a window that follows the sources as they are typed. */
const root = path.resolve(import.meta.dirname, "..");
const server = await createServer({ configFile: path.join(root, "ui/vite.config.ts") });
await server.listen();

const studio = spawn(process.execPath, ["main/start.ts", ...process.argv.slice(2)], {
  cwd: root,
  stdio: "inherit",
  env: { ...process.env, NODE_ENV: "development" },
});
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => studio.kill(signal));
studio.on("exit", (code) => server.close().finally(() => process.exit(code ?? 0)));
