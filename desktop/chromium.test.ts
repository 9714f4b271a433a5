import path from "node:path";
import { expect, test, vi } from "vitest";
import { pretendSystem } from "../test/pretend-system.ts";
import { startChromium } from "./chromium.ts";

test.each([
  ["Missing X server or $DISPLAY\nThe platform failed to initialize.  Exiting.", "There is no screen here"],
  ["FATAL: No usable sandbox! If this is", 'type "sudo apt-get install chromium-sandbox"'],
  ["error while loading libnss3.so", "libnss3.so"],
])("a browser that ends with %j says what to do", async (complaint, sentence) => {
  const { folder } = pretendSystem("linux", { chromium: `echo '${complaint}' >&2; exit 1` });
  vi.stubEnv("CHROMIUM_PATH", path.join(folder, "chromium"));
  const opening = startChromium({
    width: 800,
    height: 600,
    headless: true,
    profileFolder: path.join(folder, "window"),
    port: 1,
    cookie: { name: "run", value: "secret" },
    cookieIsSet() {},
  });
  await expect(opening).rejects.toThrow(sentence);
});
