import fs from "node:fs";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "../../test/temporary-folder.ts";
import { startSessionLog } from "./session-log.ts";

test("every line of the console is kept for a week", () => {
  const folder = temporaryFolder(onTestFinished);
  const { log, warn, error } = console;
  Object.assign(console, { log() {}, warn() {}, error() {} });
  onTestFinished(() => void Object.assign(console, { log, warn, error }));
  const logs = path.join(folder, "logs");
  fs.mkdirSync(logs);
  const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 3600_000);
  const ages = { "session-old.log": 8, "session-recent.log": 6, "main.log": 30, "session-old.txt": 30 };
  for (const [name, days] of Object.entries(ages)) {
    fs.writeFileSync(path.join(logs, name), "");
    fs.utimesSync(path.join(logs, name), daysAgo(days), daysAgo(days));
  }

  startSessionLog(folder);
  console.warn("[kling]", "late", { scene: 3 });
  console.log("x".repeat(30_000));

  const [own = "", ...kept] = fs.readdirSync(logs).sort((a, b) => Number(a in ages) - Number(b in ages));
  expect(kept.sort()).toEqual(["main.log", "session-old.txt", "session-recent.log"]);
  expect(own).toMatch(new RegExp(`^session-\\d{4}-\\d\\d-\\d\\dT\\d\\d-\\d\\d-\\d\\d-${process.pid}\\.log$`));
  const [first, second, third = ""] = fs.readFileSync(path.join(logs, own), "utf8").split("\n");
  expect(first).toContain(`[log] [session-log] Main-process log → ${path.join(logs, own)}`);
  expect(second).toMatch(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z \[warn\] \[kling\] late {"scene":3}$/);
  expect(third.match(/x+$/)?.[0]).toHaveLength(20_000);
});
