// Films the tutorials anew, `resources/tutorials/`, in the studio as it is now, with the stand-in services:
//
//   npx node scripts/record-tutorials.ts
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { placeFilm } from "../test/place-film.ts";
import { startStudio } from "../test/studio.ts";
import { buildWindow } from "./build-window.ts";
import { openCamera } from "./tutorials/camera.ts";
import { filmTheBasics, prepareActors } from "./tutorials/the-basics.ts";
import { filmThePickupShot } from "./tutorials/the-pickup-shot.ts";

const folder = path.join(import.meta.dirname, "../resources/tutorials");
/** Everybody's copy of the program has them. */
const mostBytes = 5_000_000;

await buildWindow();
const home = fs.mkdtempSync(path.join(os.tmpdir(), "studio-"));
// Takes in this shape fill a tutorial.
placeFilm(home, "The Last Ferry", { settings: { aspectRatio: "9:16" } });
const studio = await startStudio({ home });
try {
  await studio.signIn();
  await studio.page.setViewport({ width: 1440, height: 900 });
  await prepareActors(studio);
  await film("the-basics", filmTheBasics);
  // Goes on with the take of the first.
  await film("the-pickup-shot", filmThePickupShot);
} finally {
  await studio.stop();
  fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
}
process.exit(0);

/** The old film stays until the new one is whole. */
async function film(name: string, steps: typeof filmTheBasics): Promise<void> {
  const fresh = path.join(home, `${name}.mp4`);
  const camera = await openCamera(studio.page, fresh);
  await steps(studio, camera);
  await camera.close();
  const { size } = fs.statSync(fresh);
  if (size > mostBytes) throw new Error(`${name} has ${size} bytes, more than ${mostBytes}.`);
  fs.mkdirSync(folder, { recursive: true });
  fs.copyFileSync(fresh, path.join(folder, `${name}.mp4`));
}
