import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeEach, describe, expect, test, vi } from "vitest";
import type { TestStudio } from "../../../test/fake-desktop.ts";
import { signedInStudio } from "../../../test/film-studio.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { publishSmallClip } from "../../../test/small-clip.ts";
import { smallPicture } from "../../../test/small-picture.ts";
import { getVideoDuration, hasAudioStream } from "../../media/measure.ts";
import { generateOmniVideo } from "./clips.ts";
import { generateSceneVideoChain } from "./scene-chain.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);
const short = await publishSmallClip(sandbox);
const long = await publishSmallClip(sandbox, 3);

let studio: TestStudio;
let outputDir: string;

beforeEach(async () => {
  studio = await signedInStudio(sandbox);
  outputDir = path.join(studio.folders.home, "takes");
});

const endpoint = "gemini-omni-flash";

/** What the next orders bring: the clip at an address, or nothing, for the reason that a switch gives. */
async function next(...outcomes: string[]): Promise<void> {
  for (const outcome of outcomes) {
    if (outcome.startsWith("http")) await sandbox.reply(endpoint, { video: { url: outcome } });
    else await sandbox.switch({ kind: outcome as "given-up", endpoint });
  }
}

async function ordersDuring<Outcome>(work: () => Promise<Outcome>) {
  const before = (await sandbox.orders(endpoint)).length;
  const outcome = await work().catch((error: Error) => error.message);
  const orders = (await sandbox.orders(endpoint)).slice(before);
  return { outcome, orders };
}

describe("a single clip", () => {
  test("begins with its picture", async () => {
    await next(short);
    const picture = await smallPicture(path.join(studio.folders.home, "face.JPG"));
    const { outcome, orders } = await ordersDuring(() =>
      generateOmniVideo(studio, { prompt: "Rain", primaryHeadshotPath: picture, outputDir }),
    );
    const videoPath = expect.stringMatching(/takes\/seg_\d+\.mp4$/);
    expect(outcome).toEqual({ videoPath, durationSeconds: 8 });
    const model = "google/gemini-omni-flash/v1.2/image-to-video";
    const image_url = expect.stringContaining("face.JPG");
    const settings = { duration: 8, resolution: "720p", aspect_ratio: "16:9" };
    expect(orders).toEqual([{ model, prompt: "Rain", ...settings, image_url }]);
  });

  test.each([
    ["that was given up twice", ["given-up", "given-up"], 3, { durationSeconds: 8 }],
    ["that was given up three times", ["given-up", "given-up", "given-up"], 3, /gave this up/],
    ["that is refused", ["content-refusal"], 1, /content policy/],
  ])("%s is ordered again only where that may help", async (_, troubles, count, expected) => {
    // An order that fails uses up what it would have brought.
    await next(...troubles, ...Array(count).fill(short));
    const { outcome, orders } = await ordersDuring(() =>
      generateOmniVideo(studio, { prompt: "Rain", outputDir }),
    );
    expect(orders).toHaveLength(count);
    if (expected instanceof RegExp) expect(outcome).toMatch(expected);
    else expect(outcome).toMatchObject(expected);
  });
});

describe("a scene", () => {
  const segments = (...prompts: string[]) => prompts.map((prompt) => ({ description: "", prompt }));

  test.each([
    ["with what it extends", false],
    ["alone", true],
  ])("is one take that holds everything once, where an extension comes %s", async (_, isAlone) => {
    if (isAlone) await sandbox.switch({ kind: "extension-only", endpoint });
    const onProgress = vi.fn();
    const scene = await generateSceneVideoChain(studio, {
      ...{ segments: segments("Anna enters.", "Bob rises."), outputDir, aspect: "9:16", onProgress },
    });
    expect(scene).toMatchObject({
      segmentCount: 2,
      durationSeconds: 16,
      segmentStarts: [0, expect.any(Number)],
    });
    expect(await getVideoDuration(scene.videoPath)).toBeCloseTo(16, 0);
    expect(await hasAudioStream(scene.videoPath)).toBe(true);
    const names = [scene.videoPath, ...scene.segmentPaths].map((file) => path.basename(file));
    expect(names.map((name) => name.replace(/\d+\./, ""))).toEqual(["chain_mp4", "seg_s1_mp4", "ext_s2_mp4"]);
    expect(fs.readdirSync(outputDir).sort()).toEqual(names.sort());
    expect(onProgress.mock.calls).toEqual([
      [1, 2],
      [2, 2],
    ]);
  });

  test("goes on from the last good clip when one can't be filmed", async () => {
    const work = () => generateSceneVideoChain(studio, { segments: segments("a", "b", "c"), outputDir });
    await next(short, short, short, short);
    await sandbox.switch({ kind: "content-refusal", endpoint: `${endpoint}/v1.2/extend` });
    await sandbox.switch({ kind: "content-refusal", endpoint: `${endpoint}/v1.2/image-to-video` });
    const { outcome, orders } = await ordersDuring(work);
    expect(outcome).toMatchObject({ segmentCount: 2, durationSeconds: 16 });
    expect(await getVideoDuration((outcome as { videoPath: string }).videoPath)).toBeCloseTo(2, 0);
    expect(orders).toMatchObject([
      { prompt: "a" },
      { prompt: "b", video_url: short },
      { prompt: "b", image_url: expect.stringContaining("lastframe") },
      { prompt: "c", video_url: short },
    ]);
    expect(fs.readdirSync(outputDir).filter((name) => name.startsWith("lastframe"))).toEqual([]);

    await next("content-refusal");
    expect((await ordersDuring(work)).outcome).toMatch(/content policy/);
  });

  test("starts from the storyboard where there is one", async () => {
    const [frame, face] = ["frame.png", "face.jpg"].map((name) => path.join(studio.folders.home, name));
    for (const file of [frame!, face!]) await smallPicture(file);
    await next(short, short, long);
    await sandbox.switch({ kind: "content-refusal", endpoint: `${endpoint}/v1.2/extend` });
    const { outcome, orders } = await ordersDuring(() =>
      generateSceneVideoChain(studio, {
        ...{ segments: segments("a", "b"), outputDir },
        ...{ primaryHeadshotPath: face, storyboardFramePaths: [null, frame] },
      }),
    );
    expect(orders.map(({ image_url }) => String(image_url).split("-").at(-1))).toEqual([
      "face.jpg",
      "undefined",
      "frame.png",
    ]);
    // Longer than the one before, and yet another clip.
    expect(await getVideoDuration((outcome as { videoPath: string }).videoPath)).toBeCloseTo(4, 0);
  });
});
