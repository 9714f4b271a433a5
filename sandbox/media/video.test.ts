import fs from "node:fs";
import path from "node:path";
import sharp from "sharp";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../test/temporary-folder.ts";
import { openAlbum } from "./album.ts";
import { joinVideos, putFaceOn, restyleVideo } from "./changed-video.ts";
import { ffmpeg } from "./ffmpeg.ts";
import { makePicture } from "./picture.ts";
import { probe } from "./probe.ts";
import { makeVideo } from "./video.ts";

const folder = temporaryFolder();
const album = openAlbum(folder);

const small = { width: 640, height: 360, seed: 1 };

test("videos have the length, shape and sound asked for, and move", async () => {
  const talk = { prompt: 'INT. KITCHEN - NIGHT. Close-up. [NORA]: "You came back."', seconds: 3 };
  const rain = { prompt: "Rain on the window.", seconds: 2.5 };
  const [loud, silent] = await Promise.all([
    makeVideo({ ...small, shots: [talk, rain], sound: true }, album),
    makeVideo({ shots: [rain], width: 496, height: 864, seed: 2, sound: false }, album),
  ]);
  expect(await probe(loud)).toEqual({
    seconds: 5.5,
    width: 640,
    height: 360,
    videoCodec: "h264",
    audioCodec: "aac",
  });
  expect(await probe(silent)).toMatchObject({ seconds: 2.5, width: 496, height: 864, audioCodec: undefined });
  expect(apart(await frame(loud, 0.1), await frame(loud, 1.6))).toBeGreaterThan(1);
  // The line is heard over the noises of the place.
  expect(await loudness(loud, 0.3, 0.7)).toBeGreaterThan((await loudness(loud, 3.5, 1.5)) + 8);
}, 90_000);

test("a video starts from its first frame and ends on its last", async () => {
  const picture = (prompt: string, seed: number) => makePicture({ ...small, prompt, seed }, album);
  const [firstFrame, lastFrame] = await Promise.all([
    picture("EXT. DESERT - DAY. Wide shot.", 3),
    picture("EXT. CITY - NIGHT. Wide shot.", 4),
  ]);
  const shots = [{ prompt: "She walks into the night.", seconds: 3 }];
  const video = await makeVideo({ ...small, shots, sound: false, firstFrame, lastFrame }, album);
  const [start, end] = await Promise.all([frame(video, 0), frame(video, 2.9)]);
  const [wantedStart, wantedEnd] = await Promise.all([colours(firstFrame), colours(lastFrame)]);
  expect(apart(start, wantedStart)).toBeLessThan(apart(start, wantedEnd) / 2);
  expect(apart(end, wantedEnd)).toBeLessThan(apart(end, wantedStart) / 2);
});

test("changed videos keep what was not to change", async () => {
  const video = await makeVideo(
    { ...small, shots: [{ prompt: "Day. A road.", seconds: 2 }], sound: true },
    album,
  );
  const face = await makePicture({ prompt: "Headshot of a man", width: 300, height: 300, seed: 5 }, album);
  const [night, swapped, joined] = await Promise.all([
    restyleVideo({ ...small, video, prompt: "Transform to nighttime.", seconds: 5, sound: true }),
    putFaceOn(video, face),
    joinVideos(video, video),
  ]);
  expect(await probe(night)).toMatchObject({ seconds: 5, width: 640, height: 360, audioCodec: "aac" });
  expect(brightness(await frame(night, 1))).toBeLessThan(brightness(await frame(video, 1)) - 10);
  expect(await probe(swapped)).toMatchObject({ seconds: 2, width: 640, height: 360, audioCodec: "aac" });
  expect(apart(await frame(swapped, 1), await frame(video, 1))).toBeGreaterThan(1);
  expect((await probe(joined)).seconds).toBeCloseTo(4, 1);
}, 90_000);

async function frame(video: Uint8Array, second: number): Promise<number[]> {
  const file = path.join(folder, `${Math.random()}.mp4`);
  fs.writeFileSync(file, video);
  return colours(
    await ffmpeg([
      "-ss",
      String(second),
      "-i",
      file,
      "-frames:v",
      "1",
      "-f",
      "image2",
      "-c:v",
      "png",
      "pipe:1",
    ]),
  );
}

async function colours(picture: Uint8Array): Promise<number[]> {
  return [...(await sharp(picture).removeAlpha().resize(16, 16, { fit: "fill" }).raw().toBuffer())];
}

function apart(one: number[], other: number[]): number {
  return one.reduce((sum, value, i) => sum + Math.abs(value - other[i]!), 0) / one.length;
}

const brightness = (picture: number[]) =>
  apart(
    picture,
    picture.map(() => 0),
  );

/** In decibels. */
async function loudness(video: Uint8Array, from: number, seconds: number): Promise<number> {
  const file = path.join(folder, `${Math.random()}.mp4`);
  fs.writeFileSync(file, video);
  const sound = await ffmpeg([
    "-ss",
    String(from),
    "-t",
    String(seconds),
    "-i",
    file,
    "-vn",
    "-ac",
    "1",
    "-f",
    "f32le",
    "pipe:1",
  ]);
  const wave = new Float32Array(sound.buffer.slice(sound.byteOffset, sound.byteOffset + sound.byteLength));
  return 10 * Math.log10(wave.reduce((sum, sample) => sum + sample * sample, 0) / wave.length);
}
