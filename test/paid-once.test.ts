import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import type { StudioBridge } from "../bridge/contracts.ts";
import { orderNames } from "../common/orders.ts";
import { titleOf } from "../ui/frame/late-toasts.ts";
import { paidKinds } from "./paid-kinds.ts";
import { placeFilm } from "./place-film.ts";
import { startSandbox } from "./sandbox.ts";
import { startStudio, type TestStudio } from "./studio.ts";
import { temporaryFolder } from "./temporary-folder.ts";

/** Whatever is paid for comes home, always and once. */

vi.setConfig({ testTimeout: 120_000 });

const sandbox = await startSandbox();
afterAll(() => sandbox.stop());
/** The machine may be busy. */
const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 60_000 });

describe.each(paidKinds)("$kind", ({ kind, place, service, ...paid }) => {
  let home: string;
  let film: string;
  let studio: TestStudio;
  let before: number;
  const ordered = async () => (await sandbox.requests(service)).filter(isOrder).length - before;
  const isOrder = ({ method, path }: { method: string; path: string }) =>
    method === "POST" && !path.includes("/requests/");
  const reads = (text: string) => studio.page.waitForSelector(`::-p-text(${text})`, { timeout: 60_000 });
  const start = async () => {
    studio = await startStudio({ home, env: { ...sandbox.settings } });
  };

  const toast = { noun: orderNames[kind], count: 1 };
  const ledger = () => path.join(studio.folders.data, "orders");
  async function open(folder: string): Promise<void> {
    const { keyboard } = studio.page;
    await keyboard.down("Control");
    await keyboard.press("o");
    await keyboard.up("Control");
    await studio.page.locator('::-p-aria([name="Path"])').fill(folder);
    await keyboard.press("Enter");
    await reads(path.basename(folder, ".qvtr"));
  }

  beforeEach(async () => {
    home = temporaryFolder(onTestFinished);
    film = placeFilm(home, "Working Title", paid.film);
    paid.prepare?.(home);
    before = 0;
    before = await ordered();
    await start();
    onTestFinished(() => studio.stop());
    await studio.signIn();
    await paid.enter(studio);
  });

  test("a reload, a second press in other words, a power cut and a new name cost nothing and lose nothing", async () => {
    await sandbox.switch({ kind: "slow", endpoint: service, seconds: 12 });
    await studio.press(paid.order);
    await eventually(ordered).toBe(1);
    await studio.page.reload();
    await paid.enter(studio);
    await reads(paid.progress);
    const [member, argument] = paid.again;
    const newOrder = { id: "again", kind, place, about: {} };
    void studio
      .bridge(member as keyof StudioBridge, argument, { projectPath: film, newOrder })
      .catch(() => {});

    await studio.kill();
    const renamed = path.join(path.dirname(film), "Real Title.qvtr");
    fs.renameSync(film, renamed);
    fs.writeFileSync(
      path.join(studio.folders.data, "prefs.json"),
      JSON.stringify({ lastProjectPath: renamed }),
    );
    await start();
    await paid.enter(studio);
    await reads(paid.progress);
    await eventually(() => paid.results(renamed).length).toBe(1);
    await reads(titleOf(toast));
    await eventually(() => fs.readdirSync(path.join(studio.folders.data, "orders"))).toEqual([]);
    expect(await ordered()).toBe(1);
  });

  test("what fails says why at its place; what comes while another film is open goes into its own", async () => {
    await sandbox.switch({ kind: "content-refusal", endpoint: service });
    await studio.press(paid.order);
    await reads("content policy");
    await sandbox.switch({ kind: "slow", endpoint: service, seconds: 4 });
    await studio.press(paid.order);
    await reads(paid.progress);

    const other = placeFilm(home, "Another Film", paid.film);
    await open(other);
    await eventually(() =>
      fs.readFileSync(path.join(ledger(), fs.readdirSync(ledger())[0]!), "utf8"),
    ).toContain('"success": true');
    expect(paid.results(other)).toEqual([]);
    await open(film);
    await reads(titleOf(toast));
    await eventually(() => paid.results(film).length).toBe(1);
    await eventually(() => fs.readdirSync(ledger())).toEqual([]);
    expect(await ordered()).toBe(2);
  });

  test.runIf(paid.first)(
    "a power cut before anything was asked of the service frees the place, and says so",
    async () => {
      await sandbox.switch({ kind: "slow", endpoint: paid.first!, seconds: 6 });
      await studio.press(paid.order);
      await eventually(() => fs.existsSync(ledger()) && fs.readdirSync(ledger()).length).toBe(1);
      await studio.kill();
      await start();
      await paid.enter(studio);
      await reads("The studio was closed while this was being made.");
      await reads(titleOf({ ...toast, hasFailed: true }));
      await studio.press(paid.order);
      await eventually(() => paid.results(film).length).toBe(1);
      expect(await ordered()).toBe(1);
    },
  );
});
