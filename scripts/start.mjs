// Opens the studio. What it loads is compiled once and only read from then on, by the programs it starts too; this
// file is plain JavaScript so that even Node's TypeScript reader isn't needed any more.
import { enableCompileCache } from "node:module";
import path from "node:path";

process.env.NODE_COMPILE_CACHE ??= path.resolve(import.meta.dirname, "../node_modules/.cache/node");
enableCompileCache();

const { openStudio } = await import("../main/start.ts");
await openStudio(async () => (await import("./build-window.ts")).buildWindow());
