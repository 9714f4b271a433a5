import { drag } from "../../test/drag.ts";
import type { TestStudio } from "../../test/studio.ts";
import type { Camera } from "./camera.ts";

/** Goes on with the take of the first tutorial. It ends on him, and one doesn't see what she makes of it. */
const moment = { from: 11, herFace: 8.5, reaction: 13 };

export async function filmThePickupShot(studio: TestStudio, camera: Camera): Promise<void> {
  const { page, say, hold, goTo, click } = camera;
  await studio.enter("EDIT");
  await drag(page, "[aria-label='Clip Bin'] button:has(img)", "[data-lane]");
  await studio.enter("DIRECT");
  await camera.begin("The Pickup Shot", "Mend one moment,\nkeep the rest");
  say("DIRECT", "A good take. But what\ndoes she say to that?");
  await hold(1);
  await camera.play(moment.from, 4);

  say("DIRECT", "Shoot only what\nis missing");
  await click("Pickup Shot", { width: 500 });
  await goTo("Takes", { width: 530, side: "left" });
  await hold(1.4);
  say("DIRECT", "Find her face\nin the take");
  await click("Retake");
  const bar = "dialog[open] input[type=range]";
  const pixelsPerTakeSecond = await page.$eval(bar, (bar) => bar.clientWidth / Number(bar.max));
  await click({ thing: bar, from: moment.herFace * pixelsPerTakeSecond });
  await click("Grab this Frame");
  await hold(0.8);

  say("DIRECT", "Say what\nhappens now");
  await click('[aria-label="Director\'s Prompt"]', { width: 430, height: 320, side: "left" });
  await camera.type("Mara looks up at the lighthouse.");
  await hold(0.8);
  say("DIRECT", "You pay for five seconds,\nnot for the scene");
  await goTo("dialog[open] footer", { width: 300, height: 170, side: "left" });
  await hold(2.6);
  await click("Shoot Pickup", { width: 300, height: 170, side: "right" });
  await camera.hidePointer();
  await hold(0.8);
  await page.waitForSelector("::-p-text(Sc1 Take 2)", { timeout: 90_000 });
  await page.keyboard.press("Escape");
  say("DIRECT", "Here she is");
  await goTo("video[src]", { width: 500 });
  await camera.refresh(0.4);
  await hold(0.8);
  await camera.play(0, 3);

  say("EDIT", "Lay it over\nthe moment");
  await click("EDIT", { width: 560 });
  /** Pixels. The timeline shows more of the film when a clip is laid at its end. */
  const placeOf = (second: number) =>
    page.$eval(
      "[data-lane=v2]",
      (lane, second) => second * Number((lane as HTMLElement).style.getPropertyValue("--px")),
      second,
    );
  await camera.drag("T2", { thing: "[data-lane=v2]", from: await placeOf(moment.reaction) });
  await hold(0.8);
  say("EDIT", "Both play\nas one scene");
  await click({ thing: "[data-zone=ruler]", from: await placeOf(moment.from) });
  await camera.hidePointer();
  await goTo("Export", { width: 620, side: "right" });
  await hold(1.1);
  await camera.playCut(8);
  await camera.end("Keep the good take", "Mend the moment");
}
