import fs from "node:fs";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { afterAll, beforeEach, describe, expect, test, vi } from "vitest";
import { createTestStudio, type TestStudio } from "../../../test/fake-desktop.ts";
import { printedLines } from "../../../test/printed.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { publishSmallClip } from "../../../test/small-clip.ts";
import { smallPicture } from "../../../test/small-picture.ts";
import { getVideoDuration, hasAudioStream } from "../../media/measure.ts";
import { generateVeoVideo } from "./film.ts";
import { generateSceneVideoChain } from "./scene-chain.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);
const short = await publishSmallClip(sandbox);
const long = await publishSmallClip(sandbox, 3);
const log = printedLines();

let studio: TestStudio;
let outputDir: string;

beforeEach(() => {
  studio = createTestStudio({ env: sandbox.settings });
  outputDir = path.join(studio.folders.home, "takes");
});

const filmed = (uri: string) => ({
  response: { generateVideoResponse: { generatedSamples: [{ video: { uri } }] } },
});
const failed = (code: number, message: string) => ({ error: { code, message } });

/** What the next orders end with, without anything being filmed. */
async function next(...outcomes: object[]): Promise<void> {
  for (const outcome of outcomes) {
    const body = { name: "models/veo/operations/1", done: true, ...outcome };
    await sandbox.switch({ kind: "fail", endpoint: "google/v1beta/models/veo", status: 200, body });
  }
}

interface Order {
  path: string;
  body: {
    instances: [{ prompt: string; image?: { mimeType: string }; video?: { uri: string } }];
    parameters?: object;
  };
}

async function ordersDuring(work: () => Promise<unknown>) {
  const before = (await sandbox.requests(":predictLongRunning")).length;
  const outcome = await work().catch((error: Error) => error.message);
  const orders = (await sandbox.requests(":predictLongRunning")).slice(before) as unknown as Order[];
  return { outcome, orders };
}

describe("a single clip", () => {
  test("is ordered once, whatever happens to the connection meanwhile", async () => {
    const picture = await smallPicture(path.join(studio.folders.home, "face.JPG"));
    await sandbox.switch({ kind: "cut", endpoint: "operations", times: 2 });
    await sandbox.switch({ kind: "truncated", endpoint: "files", times: 1 });
    vi.spyOn(studio.clock, "sleep").mockImplementation(() => wait(50));
    const { outcome, orders } = await ordersDuring(() =>
      generateVeoVideo(studio, { prompt: "Rain", primaryHeadshotPath: picture, outputDir }),
    );
    expect(outcome).toEqual({
      videoPath: expect.stringMatching(/takes\/seg_\d+\.mp4$/),
      durationSeconds: 8,
    });
    const { videoPath } = outcome as { videoPath: string };
    expect(await getVideoDuration(videoPath)).toBeCloseTo(8, 0);
    expect(await hasAudioStream(videoPath)).toBe(true);

    expect(orders).toHaveLength(1);
    expect(orders[0]).toMatchObject({
      path: expect.stringContaining("/veo-3.1-fast-generate-preview:"),
      body: {
        instances: [{ prompt: "Rain", image: { mimeType: "image/jpeg" } }],
        parameters: { aspectRatio: "16:9", sampleCount: 1, durationSeconds: 8 },
      },
    });
    expect(log.join("\n")).toContain("Download truncated");
    expect(log.join("\n")).not.toContain(sandbox.settings.GEMINI_API_KEY);
  });

  const busy = failed(14, "Too busy.");
  test.each([
    ["that failed twice", [busy, busy, "clip"], { durationSeconds: 8 }, [30_000, 60_000]],
    ["that failed three times", [busy, busy, busy], "Too busy.", [30_000, 60_000]],
    ["that is refused", [failed(3, "No such words.")], "No such words.", []],
    [
      "that is filtered",
      [{ response: {} }],
      "[veo] No video returned from Veo API — operation likely filtered by safety system.",
      [],
    ],
    ["that is empty", [filmed("")], "[veo] Video data has neither bytes nor URI.", []],
  ])("%s waits, and ends with what Veo said", async (_, outcomes, expected, pauses) => {
    await next(...outcomes.map((outcome) => (outcome === "clip" ? filmed(short) : (outcome as object))));
    const sleep = vi.spyOn(studio.clock, "sleep");
    const { outcome } = await ordersDuring(() =>
      generateVeoVideo(studio, { prompt: "Rain", outputDir, useFastModel: false }),
    );
    if (typeof expected === "string") expect(outcome).toBe(expected);
    else expect(outcome).toMatchObject(expected);
    expect(sleep.mock.calls.flat()).toEqual(pauses);
  });

  test("that nobody tells about any more is not ordered again", async () => {
    await next({ done: false });
    await sandbox.switch({ kind: "overloaded", endpoint: "operations", times: 24 });
    const { outcome, orders } = await ordersDuring(() =>
      generateVeoVideo(studio, { prompt: "Rain", outputDir }),
    );
    expect(outcome).toMatch(
      /^There was no word of the clip for too long\. The clip is paid for and comes by itself/,
    );
    expect(orders).toHaveLength(1);
  });
});

describe("a scene", () => {
  const segments = (...prompts: string[]) => prompts.map((prompt) => ({ description: "", prompt }));

  test("is filmed clip by clip into one take that holds everything once", async () => {
    vi.spyOn(studio.clock, "sleep").mockImplementation(() => wait(50));
    const onProgress = vi.fn();
    const scene = await generateSceneVideoChain(studio, {
      segments: segments("Anna enters.", "Bob rises."),
      outputDir,
      onProgress,
    });
    expect(scene).toMatchObject({ segmentCount: 2, durationSeconds: 16 });
    expect(await getVideoDuration(scene.videoPath)).toBeCloseTo(15, 0);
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
    const no = failed(3, "No.");
    await next(filmed(short), no, no, filmed(short));
    const { outcome, orders } = await ordersDuring(() =>
      generateSceneVideoChain(studio, { segments: segments("a", "b", "c"), outputDir }),
    );
    expect(outcome).toMatchObject({ segmentCount: 2, durationSeconds: 16 });
    expect(await getVideoDuration((outcome as { videoPath: string }).videoPath)).toBeCloseTo(2, 0);
    expect(orders.map(({ body }) => body.instances[0])).toEqual([
      { prompt: "a" },
      { prompt: "b", video: expect.objectContaining({ uri: short }) },
      { prompt: "b", image: expect.objectContaining({ mimeType: "image/jpeg" }) },
      { prompt: "c", video: expect.objectContaining({ uri: short }) },
    ]);
    expect(fs.readdirSync(outputDir).filter((name) => name.startsWith("lastframe"))).toEqual([]);

    await next(no);
    const first = generateSceneVideoChain(studio, { segments: segments("a", "b"), outputDir });
    await expect(first).rejects.toThrow("No.");
  });

  test("starts from the storyboard where there is one", async () => {
    const frame = path.join(studio.folders.home, "frame.png");
    const face = path.join(studio.folders.home, "face.jpg");
    for (const file of [frame, face]) fs.writeFileSync(file, file);
    await next(filmed(short), failed(3, "No."), filmed(long));
    const { outcome, orders } = await ordersDuring(() =>
      generateSceneVideoChain(studio, {
        segments: segments("a", "b"),
        primaryHeadshotPath: face,
        storyboardFramePaths: [null, frame],
        outputDir,
      }),
    );
    expect(orders.map(({ body }) => body.instances[0].image?.mimeType)).toEqual([
      "image/jpeg",
      undefined,
      "image/png",
    ]);
    // Longer than the one before, and yet another clip.
    expect(await getVideoDuration((outcome as { videoPath: string }).videoPath)).toBeCloseTo(4, 0);
  });
});
