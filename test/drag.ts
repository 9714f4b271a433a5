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

/** Lets a file from the disk fall onto a place. */
export async function dropFiles(page: Page, place: string, ...files: string[]): Promise<void> {
  const target = (await page.waitForSelector(place))!;
  await target.scrollIntoView();
  const { x, y } = (await target.boundingBox())!;
  const session = await page.createCDPSession();
  const data = { items: [], files, dragOperationsMask: 1 };
  for (const type of ["dragEnter", "dragOver", "drop"] as const) {
    await session.send("Input.dispatchDragEvent", { type, x: x + 5, y: y + 5, data });
  }
  await session.detach();
}
