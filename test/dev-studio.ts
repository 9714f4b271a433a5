import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { openWindow } from "./built-pages.ts";
import { contentTypes } from "./open-page.ts";
import { startStudio, type TestStudio, type TestStudioOptions } from "./studio.ts";

export interface DevStudio extends TestStudio {
  /** Runs a function with a living module of the window, as `/stores/app-bridge.ts`. */
  withModule<Answer>(file: string, work: string): Promise<Answer>;
}

/** The studio as under development, when its window comes from elsewhere: here it is one whose modules can be reached,
 *  as far as `built-pages.ts` names them. */
export async function startDevStudio(options: TestStudioOptions = {}): Promise<DevStudio> {
  const sources = await serveSources();
  const studio = await startStudio({ ...options, env: { ...options.env, ...sources.env } });
  return {
    ...studio,
    withModule: (file, work) =>
      studio.page.evaluate(`import(${JSON.stringify(file)}).then(${work})`) as Promise<never>,
    async stop() {
      await studio.stop();
      await sources.close();
    },
  };
}

/** For studios with this `env`, one after the other. */
export async function serveSources() {
  const server = http.createServer(({ url = "/" }, response) => {
    const [, source] = /^\/(.+)\.tsx?$/.exec(url) ?? [];
    const built = source ? `/assets/${source.replaceAll("/", "-")}.js` : url;
    const file = path.join(openWindow, built === "/" ? "index.html" : built);
    if (!fs.existsSync(file)) return void response.writeHead(404).end();
    response.writeHead(200, { "content-type": contentTypes[path.extname(file)] });
    response.end(source ? `export * from "${built}"` : fs.readFileSync(file));
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return {
    env: { NODE_ENV: "development", STUDIO_DEV_PORT: String(port) },
    async close() {
      server.closeAllConnections();
      server.close();
    },
  };
}
