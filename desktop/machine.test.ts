import { execFileSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { systems } from "../system/programs.mjs";
import { pretendSystem } from "../test/pretend-system.ts";
import { machineOfPlatform } from "./machine.ts";
import { installLauncher } from "./url-schemes.ts";

const scheme = { name: "Studio", id: "studio", icon: "/icon.png", schemes: ["studio"] };

test.each([
  ["darwin", systems.mac, "open -R /films/Night Shoot.mp4"],
  ["linux", systems.debian, "xdg-open /films"],
] as const)(
  "on %s the studio asks the system's own programs",
  async (platform, { links, notices, sleep }, shown) => {
    const { asked } = pretendSystem(platform, {
      ...{ [links]: "", [notices]: "", [sleep]: "" },
      // A file manager that can't select a file.
      "dbus-send": "exit 1",
    });
    const machine = machineOfPlatform("Studio", false);
    await machine.openUrl("https://example.com/price");
    await machine.revealFile("/films/Night Shoot.mp4");
    machine.notify({ title: "A take is there", body: "Scene 4" });
    const mayRest = machine.stayAwake("display");
    await vi.waitFor(() => {
      expect(asked()).toEqual(expect.arrayContaining([`${links} https://example.com/price`, shown]));
      expect(asked().find((line) => line.startsWith(notices))).toContain("A take is there Scene 4");
      expect(asked().find((line) => line.startsWith(sleep))).toBeDefined();
    });
    mayRest();
  },
);

test("a Mac's icon is the studio's own, and the program behind it finds what its first start found", () => {
  const app = "$HOME/Applications/Studio.app/Contents";
  const { folder, asked } = pretendSystem("darwin", {
    osacompile: `mkdir -p "${app}/Resources"; touch "${app}/Resources/Assets.car"`,
    // Sealed is what is there by then.
    codesign: `ls "${app}/Resources" > "$HOME/sealed"`,
    ...{ plutil: "", sips: "" },
  });
  vi.stubEnv("HOME", folder);
  vi.stubEnv("PATH", `${process.env.PATH}:/studio/node_modules/.bin`);
  const command = ["/bin/sh", "-c", 'printf %s "$PATH" > found'];
  const starter = path.join(folder, "start.sh");
  const install = () => installLauncher({ ...scheme, command, folder, starter }, folder);
  install();
  expect(asked().map((line) => line.split(" ")[0])).toEqual([
    ...["osacompile", "plutil", "plutil", "plutil", "sips", "codesign"],
  ]);
  expect(asked()).toContain(
    `plutil -remove CFBundleIconName ${folder}/Applications/Studio.app/Contents/Info.plist`,
  );
  expect(fs.readFileSync(path.join(folder, "sealed"), "utf8")).toBe("start.applescript\n");

  // The next start finds the icon there.
  install();
  expect(asked()).toHaveLength(6);

  execFileSync("/bin/sh", [starter], { env: { PATH: "/usr/bin:/bin" } });
  const found = fs.readFileSync(path.join(folder, "found"), "utf8").split(":");
  expect(found).toContain(folder);
  expect(found).not.toContain("/studio/node_modules/.bin");
});

test("a launcher that can't be written keeps nobody from the studio", () => {
  const { folder } = pretendSystem("linux");
  const warning = vi.spyOn(console, "warn").mockImplementation(() => {});
  fs.writeFileSync(path.join(folder, ".local"), "in the way");
  const starter = path.join(folder, "start.sh");
  installLauncher({ ...scheme, command: ["studio"], folder, starter }, folder);
  expect(warning).toHaveBeenCalledOnce();
  warning.mockRestore();
});
