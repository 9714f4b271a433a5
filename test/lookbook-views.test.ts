import fs from "node:fs";
import path from "node:path";
import sharp from "sharp";
import { afterAll, beforeAll, expect, test } from "vitest";
import { drag } from "./drag.ts";
import { placeFilm, script } from "./place-film.ts";
import { smallPicture } from "./small-picture.ts";
import { startStudio, type TestStudio } from "./studio.ts";
import { temporaryFolder } from "./temporary-folder.ts";

const home = temporaryFolder();
let studio: TestStudio;
let media: string;

beforeAll(async () => {
  placeFilm(home, "Harbour", { screenplay: script("EXT. HARBOUR - DUSK") });
  studio = await startStudio({ home });
  media = path.join(studio.folders.films, "Harbour");
  await paint("OpeningFrames/scene-1/frame.jpg");
  await paint("Zurere/locations/Harbour/quay.jpg");
  await paint("Zurere/locations/Harbour/ropes.jpg");
  fs.mkdirSync(path.join(media, "Zurere/props/Letter"), { recursive: true });
  await studio.signIn();
  await studio.enter("CREATE");
  await studio.page.locator("label ::-p-text(DIAL IT IN)").click();
  await unfold("Scenes");
  await unfold("HARBOUR");
});
afterAll(() => studio?.stop());

const paint = (name: string) => smallPicture(path.join(media, name));

const unfold = (title: string) =>
  studio.page.locator(`section[aria-label="${title}"] button[aria-expanded=false]`).click();
const bin = (name: string) => `[role=group][aria-label="${name}"]`;
const slot = (name: string) => `button[aria-label="${name}"]`;
/** The name of the picture that a place shows, once it shows one. */
async function shownIn(place: string): Promise<string> {
  const picture = (await studio.page.waitForSelector(`${place} img`))!;
  return path.basename(await picture.evaluate((img) => new URL((img as HTMLImageElement).src).pathname));
}

test("a small picture stays in sight under the pointer", async () => {
  const picture = (await studio.page.waitForSelector("button[aria-label='Opening Frame 1']"))!;
  const colour = async () => (await sharp(await picture.screenshot()).stats()).dominant;
  await expect.poll(async () => Math.max(...Object.values(await colour()))).toBeGreaterThan(60);
  const inSight = await colour();
  await picture.hover();
  expect(await colour()).toEqual(inSight);
});

test("a large picture is dragged into the references and the scene that it hides, and its crop leaves it as it is", async () => {
  const { page } = studio;
  await studio.press("Opening Frame 1");
  await drag(page, "dialog figure", slot("Location"));
  expect(await shownIn(slot("Location"))).toBe("frame.jpg");
  await drag(page, "dialog figure", bin("Storyboard"));
  expect(await shownIn(bin("Storyboard"))).toBe("frame.jpg");

  await studio.press("Crop image");
  await studio.press("Use This Frame");
  await page.waitForSelector("dialog[aria-label='Crop Image']", { hidden: true });
  await page.keyboard.press("Escape");
  await page.waitForSelector(`${bin("Opening Frame")} button[aria-label="Opening Frame 2"]`);
  const renders = fs.readdirSync(path.join(media, "Renders"));
  expect(renders).toEqual([expect.stringMatching(/^crop-/)]);
});

test("an opened item and its pictures let what is dragged out of them through, and take what comes from the panel", async () => {
  const { page } = studio;
  await unfold("Locations");
  await studio.press("Open in center panel");
  await page.$eval(bin("Location"), (place) => place.scrollIntoView());
  await drag(page, "button[aria-label='Harbour 1']", slot("Wardrobe"));
  expect(await shownIn(slot("Wardrobe"))).toBe("quay.jpg");
  const isNoted = page.evaluate(
    () => new Promise<Event>((heard) => addEventListener("location_dragged_to_scene", heard)),
  );
  await drag(page, "button[aria-label='Harbour 2']", bin("Location"));
  await isNoted;
  expect(await shownIn(bin("Location"))).toBe("ropes.jpg");

  await studio.press("Harbour 2");
  await drag(page, "figure", slot("Face Reference"));
  expect(await shownIn(slot("Face Reference"))).toBe("ropes.jpg");
  await drag(page, "figure", bin("Characters & Actors"));
  expect(await shownIn(bin("Characters & Actors"))).toBe("ropes.jpg");
  await page.locator("section[aria-label='Picture 2'] button[aria-label=Close]").click();

  await drag(page, "button[aria-label='Opening Frame 1']", "ul[aria-label=Harbour]");
  await page.waitForSelector("button[aria-label='Harbour 3']");
  expect(fs.readdirSync(path.join(media, "Zurere/locations/Harbour"))).toHaveLength(3);
});

test("the Mirror copies pictures from one item to another, and the panel shows them", async () => {
  const { page } = studio;
  await studio.press("Pull to Middle");
  await drag(page, `${bin("Harbour")} [draggable=true]`, bin("Letter"));
  expect(await shownIn(bin("Letter"))).toMatch(/^saved-\d+-quay.jpg$/);
  await page.waitForSelector("li[aria-label=Letter] img");
  expect(fs.readdirSync(path.join(media, "Zurere/locations/Harbour"))).toHaveLength(3);
});

test("a photo that a scene has in its strips is deleted from both, after a question", async () => {
  const { page } = studio;
  await studio.press("Close Mirror");
  const photo = 'li[aria-label=Harbour] button[aria-label="Picture 3 of Harbour"]';
  const inStrip = `${bin("Storyboard")} button[aria-label="Storyboard 2"]`;
  await drag(page, photo, bin("Storyboard"));
  await page.waitForSelector(inStrip);
  await page.locator(photo).click({ button: "right" });
  await page.locator(`::-p-aria([name="Delete photo"][role="menuitem"])`).click();
  await page.waitForSelector("dialog ::-p-text(A scene has this photo in its strips)");
  await studio.press("Delete");
  await page.waitForSelector(inStrip, { hidden: true });
  expect(fs.readdirSync(path.join(media, "Zurere/locations/Harbour"))).toHaveLength(2);
});

test("a picture that was put with a scene's location is offered there, and not chosen by itself", async () => {
  const { page } = studio;
  await studio.enter("WRITE");
  await page.locator("::-p-text(SCENE 1)").click();
  const place = "section[aria-label=Location]";
  await page.locator(`${place} ::-p-text(Location)`).click();
  await page.locator(`${place} ${slot("Location")}`).click();
  await page.waitForSelector("dialog[aria-label=Location] ::-p-text(This scene — click one to use it)");
  expect(await page.$(`${place} img`)).toBeNull();
  await page.locator(`dialog ${slot("Picture 1")}`).click();
  expect(await shownIn(place)).toBe("ropes.jpg");
});
