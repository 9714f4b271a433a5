import fs from "node:fs";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "../test/temporary-folder.ts";
import { buildPages } from "./build-window.ts";

test("in somebody else's folder the studio opens as it was built there, or says who can build it", async () => {
  const folder = path.join(temporaryFolder(onTestFinished), "window");
  const page = path.join(folder, "index.html");
  fs.mkdirSync(folder);
  fs.writeFileSync(page, "built long ago");
  fs.utimesSync(page, 1, 1);
  // Where it would be built. An administrator, as whom tests may run, can write to any folder.
  fs.writeFileSync(`${folder}-${process.pid}`, "");
  await buildPages(folder, ["index.html"]);
  expect(fs.readFileSync(page, "utf8")).toBe("built long ago");

  fs.rmSync(page);
  await expect(buildPages(folder, ["index.html"])).rejects.toThrow("copy it to a folder of your own");
});
