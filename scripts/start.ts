/*
 * Builds the window first; only then does the studio's main module load.
 */
import { buildWindow } from "./build-window.ts";

await buildWindow();
await import("../main/start.ts");
