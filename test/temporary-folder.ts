import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { afterAll } from "vitest";

/** An empty folder that is removed after the last test of the file, or after the test that made it:
 *  `temporaryFolder(onTestFinished)`. */
export function temporaryFolder(whenDone: (remove: () => void) => void = afterAll): string {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "studio-"));
  whenDone(() => fs.rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}
