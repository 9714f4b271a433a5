/*
 * Measures how long each room of the studio takes from the click on its tab until it is painted.
 * The home folder is first filled with a feature film, its pictures and a library of 300 actors,
 * so that the rooms have much to show. The studio is then started on it, and the page clicks
 * through its tabs five times. For each tab the first time and the best are reported.
 */
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import sharp from "sharp";
import { studioFolders } from "../../main/studio.ts";
import type { Benchmark } from "../bench.ts";
import { featureFilm } from "../feature-film.ts";
import { placeFilm } from "../place-film.ts";
import { startStudio } from "../studio.ts";

function photo(width: number, height: number) {
  // Noise compresses badly, so the files have a weight closer to that of photos than a plain area
  // would.
  const noise = { type: "gaussian", mean: 128, sigma: 30 } as const;
  return sharp({ create: { width, height, channels: 3, background: "#a86", noise } });
}

/** A library of actors, each with a face. */
async function placeActors(home: string, count: number): Promise<void> {
  const { actors } = studioFolders(home);
  fs.mkdirSync(actors, { recursive: true });
  // Encoded once and written under each name, since making it anew for every actor would be slow.
  const picture = await photo(768, 1024).png().toBuffer();
  const library = Array.from({ length: count }, (_, index) => {
    const headshotPath = path.join(actors, `headshot_${index}.png`);
    fs.writeFileSync(headshotPath, picture);
    const facts = { age: 20 + (index % 50), gender: index % 2 ? "female" : "male", ethnicity: "White" };
    return { id: `actor-${index}`, name: `Actor ${index}`, source: "custom", headshotPath, ...facts };
  });
  fs.writeFileSync(path.join(actors, "global-actors.json"), JSON.stringify(library));
}

/** The film's own pictures: in a hundred items of the lookbook, and fresh from the workbench. */
async function placePictures(film: string): Promise<void> {
  // The media folder lies beside the film and has its name without the extension.
  const media = film.replace(/\.qvtr$/, "");
  fs.mkdirSync(path.join(media, "Renders"), { recursive: true });
  const picture = path.join(media, "Renders/render-0.jpg");
  await photo(1920, 1080).jpeg({ quality: 60 }).toFile(picture);
  // Hard links give 80 files for the space of one. Counting starts at 1 because the picture itself
  // is number 0.
  for (let n = 1; n < 80; n++) fs.linkSync(picture, path.join(media, `Renders/render-${n}.jpg`));
  for (let n = 0; n < 500; n++) {
    // As 4 divides 100, an item stays in one section: item 7 comes up at 7, 107, 207 and so on,
    // each time under `mood-tone`. That makes 100 items with five pictures each.
    const section = ["locations", "characters", "props", "mood-tone"][n % 4]!;
    const item = path.join(media, "Zurere", section, `Item ${n % 100}`);
    fs.mkdirSync(item, { recursive: true });
    fs.linkSync(picture, path.join(item, `saved-${n}.jpg`));
  }
}

/** From the press to the painted room. It should stay under 100 ms, the first time too. */
export const tabs: Benchmark = {
  name: "Opening a room with a feature film open, for the first time and at best",
  async run() {
    const home = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
    await placePictures(placeFilm(home, "Feature", featureFilm()));
    await placeActors(home, 300);
    const studio = await startStudio({ home });
    await studio.signIn();
    // The script has to be in the editor first, or its loading would count towards the first room.
    await studio.page.waitForFunction(() => document.querySelector(".ProseMirror")!.childElementCount > 1000);
    const times = await studio.page.evaluate(async () => {
      // The frame callback runs before the browser paints, and the timeout set in it fires in a
      // later task.
      const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      const tookOf = new Map<string, number[]>();
      // At best, a busy moment of the machine doesn't count.
      for (let round = 0; round < 5; round++) {
        for (const tab of document.querySelectorAll<HTMLElement>("header [role=tab]")) {
          // A click on the open tab would change nothing and give a false best time. The room open
          // at the start is therefore measured only when it is returned to.
          if (tab.ariaSelected === "true") continue;
          // Gives work that the last room left behind time to finish.
          await new Promise((done) => setTimeout(done, 300));
          const began = performance.now();
          tab.click();
          await painted();
          const took = performance.now() - began;
          tookOf.set(tab.textContent, [...(tookOf.get(tab.textContent) ?? []), took]);
        }
      }
      // What `evaluate` returns is serialised, which a Map wouldn't survive, so it goes out as
      // plain arrays.
      return [...tookOf].map(([tab, took]) => [tab, took[0]!, Math.min(...took)] as const);
    });
    await studio.kill();
    fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    return times.map(([tab, first, best]) => `${tab} ${first.toFixed(0)}, ${best.toFixed(0)} ms`).join("; ");
  },
};
