import { createServer as createSocket } from "node:net";
import { startDevServer } from "./dev-server.ts";
import { startStudio, type TestStudio, type TestStudioOptions } from "./studio.ts";

export interface DevStudio extends TestStudio {
  /** Runs a function with a living module of the window, as `/stores/app-bridge.ts`. */
  withModule<Answer>(file: string, work: string): Promise<Answer>;
}

/** The studio as under development: its window comes from the sources, so that their modules can be reached. */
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
  const port = await freePort();
  const server = await startDevServer(port);
  return {
    env: { NODE_ENV: "development", STUDIO_DEV_PORT: String(port) },
    close: () => server.close(),
  };
}

function freePort(): Promise<number> {
  return new Promise((resolve) => {
    const socket = createSocket().listen(0, "127.0.0.1", () => {
      const { port } = socket.address() as { port: number };
      socket.close(() => resolve(port));
    });
  });
}
