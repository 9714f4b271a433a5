import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { openSecretStore } from "./secrets.ts";

/** Stands in for the system's keyring: it takes a moment to store, and nothing at all while it is locked. */
const keyring = `#!/bin/sh
folder="$(dirname "$0")"
[ -e "$folder/locked" ] && exit 1
case "$1" in
  store) sleep 0.2; cat > "$folder/kept" ;;
  lookup) cat "$folder/kept" ;;
  clear) rm -f "$folder/kept" ;;
esac
`;

test.skipIf(process.platform === "darwin")("the last word about a secret holds", async () => {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "secrets-"));
  fs.writeFileSync(path.join(folder, "secret-tool"), keyring, { mode: 0o755 });
  vi.stubEnv("PATH", `${folder}:${process.env.PATH}`);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    fs.rmSync(folder, { recursive: true });
  });
  const secrets = openSecretStore("Studio", folder, false);

  secrets.write("session", "old");
  secrets.remove("session");
  expect(await secrets.read("session")).toBeNull();

  await secrets.write("session", "old");
  fs.writeFileSync(path.join(folder, "locked"), "");
  await secrets.write("session", "a newer one");
  fs.rmSync(path.join(folder, "locked"));
  expect(await secrets.read("session")).toBe("a newer one");
  expect(fs.readFileSync(path.join(folder, "session.secret"), "latin1")).not.toContain("a newer one");

  await secrets.write("session", "newest");
  expect(fs.readdirSync(folder)).not.toContain("session.secret");
  expect(await secrets.read("session")).toBe("newest");
});
