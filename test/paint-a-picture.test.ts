import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { afterAll, expect, test } from "vitest";
import { drag } from "./drag.ts";
import { placeFilm } from "./place-film.ts";
import { startStudio, type TestStudio } from "./studio.ts";

const home = fs.mkdtempSync(path.join(os.tmpdir(), "studio-"));
let studio: TestStudio;
afterAll(async () => {
  await studio.stop();
  fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
});

const button = (name: string) => `::-p-aria([name="${name}"][role="button"])`;
const press = (name: string) => studio.page.locator(button(name)).click();
const choose = (words: string) => studio.page.locator(`label ::-p-text(${words})`).click();
const outputs = () =>
  studio.page.$$eval("button[aria-label^='Picture '] img", (pictures) => pictures.map((img) => img.src));
const ordered = async () =>
  (await studio.requests("queue.fal.run"))
    .filter(({ method }) => method === "POST")
    .map(({ path, body }) => ({ model: path.split("fal-ai/")[1], ...(body as { image_urls?: string[] }) }));

test("a described picture is painted, saved and refined, and a reloaded window still gets what it ordered", async () => {
  placeFilm(home, "Harbour");
  studio = await startStudio({ home });
  await studio.signIn();
  const { page } = studio;
  const media = path.join(studio.folders.films, "Harbour");
  await page.locator(`::-p-aria([name="CREATE"][role="tab"])`).click();
  await page.locator("textarea[aria-label=Prompt]").fill("A lamp above the sea");
  await page.locator(`::-p-aria([name="2"][role="radio"])`).click();
  await press("RENDER");
  await page.waitForSelector(button("RENDER AGAIN"));
  await press("Save");
  await page.waitForSelector(button("Saved"));
  expect(fs.readdirSync(path.join(media, "Zurere/locations"))).toHaveLength(1);

  await choose("REFINE");
  // Slot and picture are to be in sight together.
  for (const step of ["Choose Your Engine", "Output Settings"]) {
    await page.locator(`button[aria-expanded] ::-p-text(${step})`).click();
  }
  await drag(page, "button[aria-label='Picture 1']", "button[aria-label='Reference Image']");
  await page.waitForSelector("button[aria-label='Reference Image'] img");
  await press("RENDER AGAIN");
  await expect.poll(async () => (await ordered()).length, { timeout: 30_000 }).toBe(2);
  await page.reload();
  await page.waitForSelector(button("RENDER AGAIN"));
  const refined = { model: "flux-2-pro/edit", image_urls: [expect.stringContaining("render-")] };
  expect(await ordered()).toMatchObject([{ model: "flux-pro" }, refined, refined]);
  const painted = fs.readdirSync(path.join(media, "Renders")).sort();
  expect(painted).toHaveLength(4);
  expect(await outputs()).toEqual(painted.slice(2).map((name) => expect.stringContaining(name)));
});
