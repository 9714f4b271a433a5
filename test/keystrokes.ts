import type { ElementHandle, Page } from "puppeteer-core";

/** The median time for which a keystroke keeps the window busy: the work on the key and the work on the frame that shows
 *  it, without the wait for the screen between the two. */
export async function typeInto(page: Page, field: ElementHandle<Element>): Promise<number> {
  await field.click();
  await page.evaluate(measureKeystrokes);
  await page.keyboard.type("and the rain goes on and on over the harbour", { delay: 40 });
  const times = await page.evaluate(() => {
    window.endKeyTimes?.();
    return window.keyTimes;
  });
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
}

declare global {
  interface Window {
    keyTimes: number[];
    endKeyTimes?: () => void;
  }
}

/** Runs in the page. */
function measureKeystrokes(): void {
  const afterThisTask = (call: () => void) => {
    const channel = new MessageChannel();
    channel.port1.onmessage = call;
    channel.port2.postMessage(null);
  };
  const measure = () => {
    const pressed = performance.now();
    afterThisTask(() => {
      const handled = performance.now();
      requestAnimationFrame(() => {
        const frame = performance.now();
        afterThisTask(() => window.keyTimes.push(handled - pressed + performance.now() - frame));
      });
    });
  };
  window.keyTimes = [];
  addEventListener("keydown", measure, true);
  window.endKeyTimes = () => removeEventListener("keydown", measure, true);
}
