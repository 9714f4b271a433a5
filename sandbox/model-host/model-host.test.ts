/*
 * Drives the played model host through the real fal client, against one sandbox that all the tests
 * share and that stops after the last. Most tests order something, follow it through the queue,
 * download what the result names and measure the file itself instead of trusting the answer.
 * Others check how orders fail: as completed jobs with a refusal for a result, as unknown
 * endpoints, or as ids that the host doesn't hold. Switches change how the sandbox answers, so the
 * order of the steps matters where they are set.
 */
import type { QueueStatus } from "@fal-ai/client";
import sharp from "sharp";
import { afterAll, expect, test } from "vitest";
import { isPlayedJob, playedJob } from "../../common/played-jobs.ts";
import { modelHostClient } from "../../test/model-host-client.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { smallClip } from "../../test/small-clip.ts";
import { probe } from "../media/probe.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);
const fal = modelHostClient(sandbox, await sandbox.userToken());

/**
 * The fields of several kinds of model in one type. A model answers only some of them, so a test
 * reads just those that its endpoint gives.
 */
interface Output {
  video: { url: string };
  images: { url: string; width: number; height: number }[];
  boxes: number[][];
  diffusers_lora_file: { url: string };
  seed: number;
}

/**
 * Orders, waits for the end and returns the result. A refusal rejects here, because the client
 * throws when it fetches the result. Pass `updates` to collect each status that the client reports
 * on the way.
 */
async function run(
  endpoint: string,
  input: Record<string, unknown>,
  updates: QueueStatus[] = [],
): Promise<Output> {
  const onQueueUpdate = (update: QueueStatus) => void updates.push(update);
  const { data, requestId } = await fal.subscribe(endpoint, { input, logs: true, onQueueUpdate });
  expect(isPlayedJob(requestId)).toBe(true);
  return data as Output;
}

/**
 * The minimum size catches an empty file or a short error text that came in place of the media.
 */
async function download(url: string): Promise<Buffer> {
  const file = Buffer.from(await (await fetch(url)).arrayBuffer());
  expect(file.length).toBeGreaterThanOrEqual(1024);
  return file;
}

test("every picture model answers pictures of the size it was asked for", async () => {
  const reference = await fal.storage.upload(
    new File(
      [
        await sharp({ create: { width: 90, height: 160, channels: 3, background: "#c96" } })
          .png()
          .toBuffer(),
      ],
      "a face.png",
    ),
  );
  // The sizes are what must come out, which isn't always what went in: a height of 534 comes back
  // as 528, which is 33 × 16, while 1280 is 80 × 16 already and stays.
  const cases: [endpoint: string, input: object, width: number, height: number][] = [
    ["fal-ai/flux-2-pro", { image_size: "landscape_16_9" }, 1024, 576],
    ["fal-ai/flux-2-pro", { image_size: { width: 1280, height: 534 } }, 1280, 528],
    ["fal-ai/flux-2-pro/edit", { image_size: "square_hd", image_urls: [reference] }, 1024, 1024],
    ["fal-ai/flux-pro/new", { image_size: "landscape_4_3" }, 1024, 768],
    ["fal-ai/flux-pro/v1.1-ultra", { aspect_ratio: "9:16" }, 864, 1536],
    ["fal-ai/flux-lora", { image_size: "portrait_16_9", loras: [{ path: "x", scale: 1 }] }, 576, 1024],
    [
      "fal-ai/bytedance/seedream/v4/edit",
      { image_size: "portrait_16_9", image_urls: [reference] },
      576,
      1024,
    ],
    ["fal-ai/bytedance/seedream/v4/text-to-image", { image_size: "landscape_16_9" }, 1024, 576],
  ];
  await Promise.all(
    cases.map(async ([endpoint, input, width, height]) => {
      const { images } = await run(endpoint, { prompt: "A kitchen at night", ...input });
      expect(images, endpoint).toMatchObject([{ width, height }]);
      // Measures the downloaded picture too, since the size in the answer could be right while the
      // file has another.
      expect(await sharp(await download(images[0]!.url)).metadata(), endpoint).toMatchObject({
        width,
        height,
      });
    }),
  );
  const several = await run("fal-ai/flux/schnell", {
    prompt: "A door",
    image_size: "square_hd",
    num_images: 3,
  });
  // Three pictures from one order need three addresses; a repeated one would shrink the set.
  expect(new Set(several.images.map((image) => image.url)).size).toBe(3);
});

test("every video model films in the length, shape and sound asked for, and shows how it gets on", async () => {
  const { images } = await run("fal-ai/flux-2-pro", {
    prompt: "EXT. BEACH - DAY",
    image_size: "landscape_16_9",
  });
  // A 16:9 picture, so that the cases below can tell whether a video takes its shape from the
  // picture or from `aspect_ratio`.
  const image = images[0]!.url;
  // Their 3 and 4 seconds add up to the "7" that the order below gives as its whole duration.
  const shots = [
    { prompt: 'Wide shot of @Element1. [NORA]: "Look."', duration: "3" },
    { prompt: "Close-up.", duration: "4" },
  ];
  const elements = [{ frontal_image_url: image, reference_image_urls: [image] }];
  // Some inputs are there to be overruled. Kling's start image keeps the video at 1280 by 720
  // although 9:16 is asked for, whereas Seedance follows 4:3 despite its 16:9 picture. Without a
  // duration, v2.6 films 5 seconds, and v2.5 stays silent even with `generate_audio`.
  const cases: [
    endpoint: string,
    input: object,
    seconds: number,
    width: number,
    height: number,
    sound: boolean,
  ][] = [
    [
      "fal-ai/kling-video/v3/pro/text-to-video",
      { prompt: "Rain", duration: "5", aspect_ratio: "16:9" },
      5,
      1280,
      720,
      true,
    ],
    [
      "fal-ai/kling-video/v3/pro/image-to-video",
      { multi_prompt: shots, duration: "7", start_image_url: image, elements, aspect_ratio: "9:16" },
      7,
      1280,
      720,
      true,
    ],
    [
      "fal-ai/kling-video/v2.6/pro/image-to-video",
      { prompt: "Rain", start_image_url: image, generate_audio: false },
      5,
      1280,
      720,
      false,
    ],
    [
      "fal-ai/kling-video/v2.5-turbo/standard/text-to-video",
      { prompt: "Rain", duration: "5", aspect_ratio: "1:1", generate_audio: true },
      5,
      960,
      960,
      false,
    ],
    [
      "bytedance/seedance-2.0/image-to-video",
      { prompt: "Rain", image_url: image, end_image_url: image, duration: "4", aspect_ratio: "4:3" },
      4,
      1112,
      834,
      true,
    ],
    [
      "bytedance/seedance-2.5/reference-to-video",
      { prompt: "Rain", image_urls: [image], duration: "4", resolution: "480p", aspect_ratio: "21:9" },
      4,
      992,
      432,
      true,
    ],
  ];
  await Promise.all(
    cases.map(async ([endpoint, input, seconds, width, height, sound]) => {
      const updates: QueueStatus[] = [];
      const { video } = await run(endpoint, { ...input }, updates);
      const media = await probe(await download(video.url));
      expect(media, endpoint).toMatchObject({
        width,
        height,
        videoCodec: "h264",
        audioCodec: sound ? "aac" : undefined,
      });
      // One decimal means less than 0.05 seconds off.
      expect(media.seconds, endpoint).toBeCloseTo(seconds, 1);
      // The client may see a state several times. The set keeps each one once, in the order of
      // first sight, so this checks the sequence as well.
      expect([...new Set(updates.map(({ status }) => status))]).toEqual([
        "IN_QUEUE",
        "IN_PROGRESS",
        "COMPLETED",
      ]);
      // The first log line is written before the work first waits, so it is there by the time the
      // job is reported as in progress.
      const working = updates.find((update) => update.status === "IN_PROGRESS")!;
      expect(working.logs[0]?.message).toContain(endpoint);
    }),
  );
});

test("films an uploaded video again, outlines faces and trains a world", async () => {
  const { video } = await run("fal-ai/kling-video/v3/pro/text-to-video", {
    prompt: "A man on a road",
    duration: "3",
  });
  const take = await fal.storage.upload(
    new File([new Uint8Array(await download(video.url))], "take.mp4", { type: "video/mp4" }),
  );
  // Names no duration: the new video has to take its 3 seconds from the uploaded one.
  const night = { prompt: "Transform to nighttime.", video_url: take };
  const [restyled, portrait, world] = await Promise.all([
    run("fal-ai/kling-video/o3/pro/video-to-video/edit", night),
    run("fal-ai/flux-2-pro", { prompt: "Headshot of a woman", image_size: "square_hd" }),
    run("fal-ai/flux-lora-fast-training", {
      images_data_url: await fal.storage.upload(new Blob(["PK\u0005\u0006"])),
      trigger_word: "noirtown",
    }),
  ]);
  expect((await probe(await download(restyled.video.url))).seconds).toBeCloseTo(3, 1);
  // Latin-1 gives each byte one character, so the trigger word can be searched for in a binary
  // file.
  expect((await download(world.diffusers_lora_file.url)).toString("latin1")).toContain("noirtown");
  const image_url = portrait.images[0]!.url;
  // One person in a square picture: the face is 0.34 of the height, its middle lies at 1 / 2
  // across and at 0.2 + 0.34 / 2 = 0.37 down.
  const { boxes } = await run("fal-ai/sam-3/image", { image_url, prompt: "face", include_boxes: true });
  // Its middle and its size, as shares of the picture.
  expect(boxes).toEqual([[0.5, expect.closeTo(0.37, 1), expect.closeTo(0.34, 1), expect.closeTo(0.34, 1)]]);
});

test("what the models can't or won't do ends as a completed job whose result is a refusal", async () => {
  const prompt = "A door";
  // An address that can be fetched but holds text, so it passes the download and fails only as a
  // picture.
  const pictures = { prompt, image_urls: ["data:text/plain,hello"] };
  // Turns success into a plain word, so that an order which should have been refused fails the
  // comparison instead of passing unnoticed.
  const refused = async (endpoint: string, input: object) =>
    run(endpoint, { ...input }).then(
      () => "made",
      (error) => ({ status: error.status, message: error.message, detail: error.body.detail }),
    );
  // `loc` leads to the faulty field, with an index where the field is a list. The wording of the
  // message is left open.
  const refusal = (type: string, ...loc: unknown[]) => ({
    status: 422,
    message: "",
    detail: [{ type, loc: ["body", ...loc], msg: expect.any(String) }],
  });

  expect(await refused("fal-ai/flux-2-pro/edit", { prompt })).toEqual(refusal("missing", "image_urls"));
  expect(
    await refused("fal-ai/flux-2-pro/edit", { prompt, image_urls: ["http://127.0.0.1:9/files/gone.png"] }),
  ).toEqual(refusal("file_download_error", "image_urls", 0));
  expect(await refused("fal-ai/flux-2-pro/edit", pictures)).toEqual(
    refusal("image_load_error", "image_urls", 0),
  );
  // 257 characters, but 514 bytes in UTF-8, as each "é" takes two.
  const long = [{ prompt: "é".repeat(257), duration: "5" }];
  expect(await refused("fal-ai/kling-video/v3/pro/text-to-video", { multi_prompt: long })).toEqual(
    refusal("value_error", "multi_prompt", 0, "prompt"),
  );
  // The only shot lasts 4 seconds and the order gives no duration to match it. The refusal names
  // `duration`, not the shot.
  const short = [{ prompt, duration: "4" }];
  expect(await refused("fal-ai/kling-video/v3/pro/text-to-video", { multi_prompt: short })).toEqual(
    refusal("value_error", "duration"),
  );
  const kling = "fal-ai/kling-video/v2.6/pro/text-to-video";
  expect(await refused(kling, { prompt, aspect_ratio: "4:3" })).toEqual(
    refusal("literal_error", "aspect_ratio"),
  );
  const omni = "google/gemini-omni-flash/v1.2";
  const video_url = await fal.storage.upload(new File([new Uint8Array(smallClip(3))], "small.mp4"));
  const refusals: [string, object, string, string][] = [
    [kling, { prompt: "a".repeat(2501) }, "string_too_long", "prompt"],
    [`${omni}/text-to-video`, { prompt, duration: "8" }, "value_error", "duration"],
    [`${omni}/extend`, { prompt, video_url, duration: 11 }, "value_error", "duration"],
    [`${omni}/text-to-video`, { prompt, aspect_ratio: "1:1" }, "literal_error", "aspect_ratio"],
    ["fal-ai/kling-video/o3/pro/video-to-video/edit", { prompt, video_url }, "value_error", "video_url"],
  ];
  for (const [model, input, type, field] of refusals)
    expect(await refused(model, input), model).toEqual(refusal(type, field));
  // The first has a length that this model doesn't offer. The second has the wrong type: Seedance
  // takes its seconds as a string, like the "4" in the films above.
  for (const [model, duration] of [[kling, "15"] as const, ["bytedance/seedance-2.0/text-to-video", 5]]) {
    expect(await refused(model as string, { prompt, duration })).toEqual(
      refusal("literal_error", "duration"),
    );
  }

  // The same pictures failed to load above. Now the switched refusal comes first, because it is
  // thrown before the model starts making. Part of the endpoint's name is enough for the switch.
  await sandbox.switch({ kind: "content-refusal", endpoint: "flux-2-pro/edit" });
  expect(await refused("fal-ai/flux-2-pro/edit", pictures)).toEqual(
    refusal("content_policy_violation", "image_urls"),
  );
  await sandbox.switch({ kind: "likeness-refusal", endpoint: "seedance-2.0" });
  expect(await refused("bytedance/seedance-2.0/text-to-video", { prompt })).toMatchObject({
    detail: [{ msg: expect.stringContaining("likeness") }],
  });
  await sandbox.switch({ kind: "empty-result", endpoint: "fal-ai/flux-pro/new" });
  expect((await run("fal-ai/flux-pro/new", { prompt })).images).toEqual([]);
  // These fail at submission, with no job made. `fal-ai/flux-pro` is unknown although longer names
  // that begin with it are served.
  for (const ended of ["fal-ai/flux-pro", "fal-ai/veo3.1/fast"]) {
    const order = fal.queue.submit(ended, { input: { prompt } });
    await expect(order, ended).rejects.toMatchObject({ status: 404 });
  }
});

test("a job that ended with earlier stand-ins is known to be lost, and nobody waits for it", async () => {
  // Has the form of a played id but was never submitted here, just like one from before a restart.
  const requestId = playedJob("7");
  const question = fal.queue.status("fal-ai/flux-2-pro", { requestId });
  await expect(question).rejects.toMatchObject({ status: 404, requestId });
  // Without the played form there is no id header in the answer, so the client's error carries an
  // empty `requestId`.
  const ofTheRealHost = fal.queue.status("fal-ai/flux-2-pro", { requestId: "764cabcf" });
  await expect(ofTheRealHost).rejects.toMatchObject({ status: 404, requestId: "" });
});
