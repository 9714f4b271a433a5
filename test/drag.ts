import type { Page } from "puppeteer-core";

/** Drags one thing onto another as a hand would. */
export async function drag(page: Page, thing: string, place: string): Promise<void> {
  const held = (await page.waitForSelector(thing))!;
  await held.scrollIntoView();
  const from = (await held.boundingBox())!;
  const to = (await (await page.waitForSelector(place))!.boundingBox())!;
  await page.mouse.move(from.x + 5, from.y + 5);
  await page.mouse.down();
  // The first move only enters the zone.
  for (const step of [5, 6, 7, 8]) await page.mouse.move(to.x + step, to.y + step);
  await page.mouse.up();
}
