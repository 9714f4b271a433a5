import type { Page } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { giveMicrophone } from "../../test/microphone.ts";
import { type OpenPage, openPage } from "../../test/open-page.ts";
import type { trial } from "./trial.ts";

declare const window: { trial: typeof trial };

let opened: OpenPage;
let page: Page;
beforeAll(async () => {
  opened = await openPage("ui/sound/trial.html");
  page = opened.page;
});
afterAll(() => opened?.close());

test("a take is recorded, kept, and plays until another sound starts", async () => {
  const refused = await page.evaluate(async () => {
    const { recorder } = window.trial;
    const error = await recorder.start().catch((error: Error) => error.name);
    return [error, recorder.recording.getState().phase];
  });
  expect(refused).toEqual([expect.any(String), "idle"]);

  await giveMicrophone(page);
  await page.evaluate(() => window.trial.recorder.start());
  await page.waitForFunction(() => window.trial.recorder.recording.getState().seconds >= 1);
  const loudest = await page.evaluate(() => Math.max(...window.trial.recorder.levels(52)));
  expect(loudest).toBeGreaterThan(0.1);
  await page.evaluate(() => window.trial.recorder.stop());
  await page.waitForFunction(() => window.trial.recorder.recording.getState().take);
  const heard = await page.evaluate(async () => {
    const { player, recorder } = window.trial;
    const { phase, take } = recorder.recording.getState();
    const playing = () => player.playing.getState();
    const sounds: HTMLMediaElement[] = [];
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      sounds.push(this);
      return play.call(this);
    };
    await player.play("take", take!);
    const first = playing();
    await player.play("another", take!);
    const second = playing();
    const audible = sounds.map(({ paused }) => !paused);
    await player.toggle("another", take!);
    const last = playing();
    await player.play("to its end", take!);
    await new Promise<void>((resolve) => {
      const end = player.playing.subscribe(() => {
        end();
        resolve();
      });
    });
    const silence = playing();
    const broken = await player.play("broken", "/no/such.mp3").catch(() => "refused");
    return [phase, take!.size > 1000, first, second, audible, last, silence, broken, playing()];
  });
  expect(heard).toEqual(["done", true, "take", "another", [false, true], null, null, "refused", null]);
});

test("what was said until the microphone was pulled out is kept", async () => {
  await giveMicrophone(page);
  const kept = await page.evaluate(async () => {
    const { recorder } = window.trial;
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    navigator.mediaDevices.getUserMedia = async () => microphone;
    await recorder.start();
    await new Promise((resolve) => setTimeout(resolve, 300));
    for (const track of microphone.getTracks()) track.stop();
    return new Promise<string>((resolve) => {
      recorder.recording.subscribe(({ phase, take }) => take && take.size > 1000 && resolve(phase));
    });
  });
  expect(kept).toBe("done");
});
