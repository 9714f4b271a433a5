import { afterAll, expect, test, vi } from "vitest";
import { createTestStudio } from "../../../test/fake-desktop.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { askText } from "./ask.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

test("a text that got lost while the machine slept is asked for again", async () => {
  const studio = createTestStudio({ env: { ...sandbox.settings } });
  let hour = 0;
  vi.spyOn(studio.clock, "now").mockImplementation(() => 3600_000 * hour++);
  await sandbox.switch({ kind: "cut", endpoint: "google", times: 2 });
  expect(await askText(studio, { prompt: "Hello" })).toBeTruthy();
});
