import fs from "node:fs";
import path from "node:path";
import { createServer, type ViteDevServer } from "vite";

const cacheDir = path.resolve(import.meta.dirname, "../node_modules/.vite-tests");

/** The window's sources as `npm run dev` serves them, without waiting for changes. */
export async function startDevServer(port?: number): Promise<ViteDevServer> {
  const server = await createServer({
    configFile: path.resolve(import.meta.dirname, "../ui/vite.config.ts"),
    logLevel: "error",
    cacheDir,
    server: { port, hmr: false, watch: { ignored: "**" } },
  });
  return server.listen();
}

/** Packs the libraries for all servers to come, where they aren't yet: two that did it at once would get into each
 *  other's way. */
export async function packLibraries(): Promise<void> {
  // Every port once had a folder of its own, which stayed.
  for (const old of fs.globSync("[0-9]*", { cwd: cacheDir })) {
    fs.rmSync(path.join(cacheDir, old), { recursive: true });
  }
  const server = await startDevServer(0);
  const { depsOptimizer } = server.environments.client;
  await depsOptimizer?.scanProcessing;
  const packed = Object.values(depsOptimizer?.metadata.discovered ?? {}).map(({ processing }) => processing);
  await Promise.all(packed);
  await server.close();
}
