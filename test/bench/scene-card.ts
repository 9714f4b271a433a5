import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Benchmark } from "../bench.ts";
import { featureFilm } from "../feature-film.ts";
import { typeInto } from "../keystrokes.ts";
import { placeFilm } from "../place-film.ts";
import { startStudio } from "../studio.ts";

/** It should stay under 1.5×. */
export const sceneCard: Benchmark = {
  name: "A keystroke to its paint in a scene's card with a feature film open, against a bare text box",
  async run() {
    const home = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
    placeFilm(home, "Feature", featureFilm());
    const studio = await startStudio({ home });
    const { page } = studio;
    await studio.signIn();
    await page.locator("::-p-text(SCENE 60)").click();
    const direction = (await page.waitForSelector("textarea[aria-label='Direction for next take']"))!;
    // In the same place, that the browser has as much to paint.
    const bare = await direction.evaluateHandle((ours) => {
      const box = document.createElement("textarea");
      box.className = ours.className;
      ours.after(box);
      return box;
    });
    const [ours, others]: [number[], number[]] = [[], []];
    // In turn, and the best of each: a busy moment of the machine must not count for one of them only.
    for (let round = 0; round < 4; round++) {
      ours.push(await typeInto(page, direction));
      others.push(await typeInto(page, bare));
    }
    await studio.kill();
    fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    const [own, box] = [Math.min(...ours), Math.min(...others)];
    return `${(own / box).toFixed(1)}× (${own.toFixed(1)} ms to ${box.toFixed(1)} ms)`;
  },
};
