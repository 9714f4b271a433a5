import path from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { placeFilm } from "./place-film.ts";
import { startStudio, type TestStudio } from "./studio.ts";
import { temporaryFolder } from "./temporary-folder.ts";

const home = temporaryFolder();
let studio: TestStudio;
beforeAll(async () => {
  placeFilm(home, "Night Shoot");
  studio = await startStudio({ home });
  await studio.signIn();
  await studio.page.waitForSelector(".ProseMirror");
});
afterAll(() => studio?.stop());

const line = (name: string) => studio.page.locator(`::-p-aria([name="${name}"][role="menuitem"])`);
/** A hand rests on the line for a moment before it clicks. */
async function openBeside(name: string): Promise<void> {
  await line(name).hover();
  await studio.page.waitForSelector(`[role=menu][aria-label="${name}"]`);
  await line(name).click();
  await new Promise((resolve) => setTimeout(resolve, 100));
}
async function press(keys: string): Promise<void> {
  const [last = "", ...held] = keys.split("+").reverse();
  for (const key of held) await studio.page.keyboard.down(key as "Control");
  await studio.page.keyboard.press(last as "Enter");
  for (const key of held) await studio.page.keyboard.up(key as "Control");
}

/** Puts the test in the place of whoever carries out the menu's commands. */
async function hearMenu(...members: string[]): Promise<() => Promise<unknown[]>> {
  await studio.page.evaluate((members) => {
    const heard: unknown[] = [];
    Object.assign(window, { heard });
    const bridge = window.studioBridge as unknown as Record<string, (listener: unknown) => void>;
    for (const member of members) {
      bridge[`on${member}`]?.((payload: unknown) => heard.push(payload ? [member, payload] : member));
    }
  }, members);
  return () => studio.page.evaluate(() => (window as unknown as { heard: unknown[] }).heard);
}

test("keys reach their command, and the script editor keeps its own", async () => {
  const keys = {
    MenuNew: "Control+n",
    MenuOpen: "Control+o",
    MenuClose: "Control+w",
    MenuImport: "Control+Shift+I",
    MenuSave: "Control+s",
    MenuSaveAs: "Control+Shift+S",
    MenuRestoreBackup: "Control+Shift+B",
    MenuPrintScript: "Control+p",
  };
  const heard = await hearMenu(...Object.keys(keys));
  await studio.page.click(".ProseMirror");
  for (const accelerator of Object.values(keys)) await press(accelerator);
  await expect.poll(heard).toEqual(Object.keys(keys));

  const html = () => studio.page.$eval(".ProseMirror", (editor) => editor.innerHTML);
  for (const digit of "12345678") {
    const before = await html();
    await press(`Control+${digit}`);
    expect(await html(), `Control+${digit}`).not.toBe(before);
  }

  await studio.page.locator("[aria-label=Menu]").click();
  await openBeside("Script");
  const before = await html();
  await studio.page.locator("[role=menu] ::-p-text(Scene Heading)").click();
  expect(await html()).not.toBe(before);

  // Elsewhere there is no line that could become another one.
  await studio.page.locator("::-p-text(CAST)").click();
  await studio.page.locator("[aria-label=Menu]").click();
  await line("Script").hover();
  const off = () => studio.page.$$eval("[role=menu] [aria-disabled=true]", (lines) => lines.length);
  await expect.poll(off).toBe(10);
  await studio.page.keyboard.press("Escape");
  await studio.page.keyboard.press("Escape");
});

test("the cut is exported from the menu, where one cuts", async () => {
  const { page } = studio;
  const openFileMenu = async () => {
    await page.locator("[aria-label=Menu]").click();
    await openBeside("File");
  };
  await openFileMenu();
  await page.waitForSelector("[role=menuitem][aria-disabled=true] ::-p-text(Export)");
  await press("Escape");
  await press("Escape");
  await studio.enter("EDIT");
  await openFileMenu();
  await page.locator("[role=menu] ::-p-text(Export)").click();
  await page.waitForSelector("dialog[aria-label='Export Sequence']");
  await press("Escape");
  await page.waitForSelector("dialog[aria-label='Export Sequence']", { hidden: true });
  // The timeline has this key too.
  await page.locator("[aria-label=Menu]").click();
  await page.waitForSelector("[role=menubar]");
  await press("Escape");
  await page.waitForSelector("[role=menubar]", { hidden: true });
});

test("the film opened last is the first of the recent ones", async () => {
  const film = placeFilm(path.join(home, "elsewhere"), "Day for Night");
  const heard = await hearMenu("MenuOpenRecentProject", "MenuChallenge", "MenuTutorial");
  await studio.bridge("openProjectByPath", film);

  await studio.page.locator("[aria-label=Menu]").click();
  await openBeside("File");
  await openBeside("Open Recent");
  await line("Night Shoot").wait();
  await line("Day for Night").click();
  await studio.page.locator("[aria-label=Menu]").click();
  await line("Challenges").hover();
  await line("⭐ Challenge 1 — Film a Simple Scene").click();
  await studio.page.locator("[aria-label=Menu]").click();
  await line("Tutorial").hover();
  await line("🎬 The Pickup Shot").click();
  await expect.poll(heard).toEqual([
    ["MenuOpenRecentProject", film],
    ["MenuChallenge", "challenge-first-film"],
    ["MenuTutorial", "the-pickup-shot"],
  ]);
});
