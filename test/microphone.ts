import type { Page } from "puppeteer-core";

/** A window that nobody sees has no microphone: it gets one that hums. */
export async function giveMicrophone(page: Page): Promise<void> {
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      const audio = new AudioContext();
      const tone = audio.createOscillator();
      const stream = audio.createMediaStreamDestination();
      tone.connect(stream);
      tone.start();
      return stream.stream;
    };
  });
}
