import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeEach, expect, test, vi } from "vitest";
import { createTestStudio, type TestStudio } from "../../../test/fake-desktop.ts";
import { signedInStudio } from "../../../test/film-studio.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { publishSmallClip, smallClip } from "../../../test/small-clip.ts";
import { getVideoDuration } from "../../media/measure.ts";
import { singleStepHandlers } from "./single-steps.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

let studio: TestStudio;
let ask: ReturnType<typeof singleStepHandlers>;

beforeEach(async () => {
  studio = await signedInStudio(sandbox);
  ask = singleStepHandlers(studio);
});

test("the chosen video model is remembered", () => {
  expect(ask["video:get-model"]()).toBe("veo-3-fast");
  expect(ask["video:set-model"]("kling-2.6-pro")).toEqual({ success: true });
  expect(ask["video:get-model"]()).toBe("kling-2.6-pro");
});

test("a scene's lines are read, spoken and laid under a clip", async () => {
  const read = await ask["video:parse-dialogue"]({ sidesText: "NORA\nSit down.\nPlease." });
  if (!read.success) throw new Error(read.error);
  const outputDir = path.join(studio.folders.home, "takes");
  const lines = read.lines;
  const characters = [{ characterName: "NORA", voiceId: "libraryHarriet", lines }];
  const spoken = await ask["video:generate-dialogue-audio"]({ characters, outputDir });
  expect(spoken).toMatchObject({ success: true });

  const videoPath = path.join(outputDir, "clip.mp4");
  fs.writeFileSync(videoPath, smallClip(3));
  const outputPath = path.join(outputDir, "take.mp4");
  const audioPath = spoken.mixedAudioPath;
  const take = await ask["video:replace-audio"]({ videoPath, audioPath, outputPath });
  expect(take).toEqual({ success: true, outputPath, durationSeconds: await getVideoDuration(outputPath) });
  expect(await ask["video:replace-audio"]({ videoPath: "/nowhere.mp4", audioPath, outputPath })).toEqual({
    success: false,
    error: expect.stringContaining("No such file"),
  });
  expect(await ask["video:generate-dialogue-audio"]({ characters: [], outputDir })).toEqual({
    success: false,
    error: "No dialogue lines with voice IDs found",
    mixedAudioPath: "",
    perCharacterPaths: {},
  });
});

test("an audition is planned for eight seconds when nobody speaks", async () => {
  const plan = await ask["video:build-prompt"]({ actors: [{ characterName: "NORA" }] });
  expect(plan).toMatchObject({ success: true, prompt: { totalDuration: 8 } });
});

test("an audition is filmed, or says why not", async () => {
  await sandbox.reply("gemini-omni-flash", { video: { url: await publishSmallClip(sandbox) } });
  const outputDir = path.join(studio.folders.home, "takes");
  const order = { prompt: "A chair", outputDir };
  expect(await ask["video:generate-audition"](order)).toEqual({
    success: true,
    videoPath: expect.stringContaining(outputDir),
    durationSeconds: 8,
  });
  const signedOut = singleStepHandlers(createTestStudio());
  expect(await signedOut["video:generate-audition"](order)).toEqual({
    success: false,
    error: expect.stringContaining("You must be signed in"),
  });
});

test("only plain files of the studio are cleaned up", () => {
  const { home, films, data } = studio.folders;
  vi.stubEnv("TMPDIR", path.join(home, "tmp"));
  studio.project.path = path.join(home, "Elsewhere/Harbour.qvtr");
  const ours = [
    path.join(films, "Harbour/Takes/line.mp3"),
    path.join(studio.project.path, "frame.jpg"),
    path.join(data, "cache.bin"),
    path.join(home, "tmp/clip.mp4"),
  ];
  const others = [
    path.join(home, "Documents/letter.txt"),
    path.join(home, "Elsewhere/Harbour.qvtr2/frame.jpg"),
  ];
  for (const file of [...ours, ...others]) {
    fs.mkdirSync(path.dirname(file), { recursive: true });
    fs.writeFileSync(file, "");
  }
  const link = path.join(films, "documents");
  fs.symlinkSync(path.join(home, "Documents"), link);
  const kept = [...others, path.join(films, "Harbour/Takes"), link];
  const roundabout = [path.join(link, "letter.txt"), `${films}/../letter.txt`, path.join(films, "gone.mp4")];

  const answer = ask["video:cleanup-temp"]({ paths: [...kept, ...roundabout, ...ours] });
  expect(answer).toEqual({ success: true });
  expect([...kept, ...ours].filter((file) => fs.existsSync(file))).toEqual(kept);
  vi.unstubAllEnvs();
});
