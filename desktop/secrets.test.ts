import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { pretendSystem } from "../test/pretend-system.ts";
import { openSecretStore } from "./secrets.ts";

/** Stands in for the system's keyring: it takes a moment to store, and nothing at all while it is locked. */
const keyring = `
folder="$(dirname "$0")"
[ -e "$folder/locked" ] && exit 1
case "$1" in
  store) sleep 0.2; cat > "$folder/kept" ;;
  lookup) cat "$folder/kept" ;;
  clear) rm -f "$folder/kept" ;;
esac
`;

/** The one of a Mac takes its commands from standard input, and cuts them without a word. */
const keychain = `
folder="$(dirname "$0")"
command="$(head -c 4096)"
case "$command" in
  add*) printf %s "\${command##* }" > "$folder/kept" ;;
  find*) cat "$folder/kept" ;;
esac
`;

function openStore(platform: "darwin" | "linux", program: string, script: string) {
  const { folder } = pretendSystem(platform, { [program]: script });
  return { folder, secrets: openSecretStore("Studio", folder, false) };
}

test("what the keychain of a Mac has no room for is kept all the same", async () => {
  const { folder, secrets } = openStore("darwin", "security", keychain);
  for (const [length, files] of [
    [1000, []],
    [4000, ["session.secret"]],
    [2000, []],
  ] as const) {
    const secret = "é".padEnd(length, "token ");
    await secrets.write("session", secret);
    expect(await secrets.read("session")).toBe(secret);
    expect(fs.readdirSync(folder).filter((name) => name.endsWith(".secret"))).toEqual(files);
  }
});

test("the last word about a secret holds", async () => {
  const { folder, secrets } = openStore("linux", "secret-tool", keyring);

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
