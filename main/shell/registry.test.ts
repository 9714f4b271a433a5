import { execFileSync } from "node:child_process";
import path from "node:path";
import { expect, test } from "vitest";

/** Each of them takes longer to load than the rest of the studio. Who needs one imports it when the job comes. */
const heavy = ["@google/genai", "heic-convert", "imapflow", "mailparser", "nodemailer", "sharp"];

test("the studio opens without the libraries that only some jobs need", () => {
  const script = `
    import { registerHooks } from "node:module";
    registerHooks({ load: (url, context, next) => (console.log(url), next(url, context)) });
    await import("./main/shell/registry.ts");`;
  const loaded = execFileSync(process.execPath, ["--input-type=module", "--eval", script], {
    cwd: path.resolve(import.meta.dirname, "../.."),
    encoding: "utf8",
  });
  expect(loaded).toContain("main/shell/registry.ts");
  expect(heavy.filter((name) => loaded.includes(`/node_modules/${name}/`))).toEqual([]);
});
