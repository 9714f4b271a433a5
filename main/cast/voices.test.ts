import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeEach, expect, test } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { voiceHandlers } from "./voices.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

let studio: TestStudio;
let voices: ReturnType<typeof voiceHandlers>;

beforeEach(() => {
  studio = createTestStudio({ env: { ...sandbox.settings } });
  voices = voiceHandlers(studio);
});

test("a designed voice speaks any line, each in a folder of its own", async () => {
  const designed = await voices["voice:design-from-text"]({ description: "A low female voice" });
  if (!designed.success) throw new Error(designed.error);
  const { generatedVoiceId } = designed.previews[0]!;
  const saved = await voices["voice:save-designed"]({ name: "Ann", description: "low", generatedVoiceId });
  if (!saved.success) throw new Error(saved.error);
  const line = { text: "They never knock.", voiceId: saved.voiceId };
  const spoken = await Promise.all([1, 2].map(() => voices["voice:text-to-speech"](line)));
  const files = spoken.map((answer) => (answer.success ? answer.audioPath : ""));
  expect(new Set([saved.samplePath, ...files].map(path.dirname)).size).toBe(3);
  const played = await voices["voice:play-reference"]({ samplePath: files[0]! });
  expect(played).toMatchObject({ success: true, mediaType: "audio/mpeg" });
  expect(await voices["voice:play-reference"]({ samplePath: "/gone.mp3" })).toEqual({
    success: false,
    error: "Audio file not found.",
  });
});

test("an actor's recording is kept before anything is asked, and answered also when the clone fails", async () => {
  const audioBuffer = Buffer.from("a take");
  const take = { name: "Dana", description: "", audioBuffer };
  const savedSamplePath = path.join(studio.folders.actors, "real-person-1/voice-sample.wav");
  const before = (await sandbox.requests("voice")).length;
  const record = voices["voice:clone-from-recording"];
  expect(await record({ ...take, actorId: "real-person-1", saveOnly: true })).toEqual({
    success: true,
    savedSamplePath,
  });
  expect(await sandbox.requests("voice")).toHaveLength(before);
  expect(fs.readFileSync(savedSamplePath)).toEqual(audioBuffer);

  expect(await record({ ...take, actorId: "real-person-1" })).toEqual({
    success: false,
    error: "recording.wav holds no sound that can be read.",
    savedSamplePath,
  });
  expect(await record(take)).toMatchObject({ success: false, savedSamplePath: null });
});

test("each recording of an actor, and each voice made of one, keeps a file of its own", async () => {
  const recording = { name: "Dana", description: "", actorId: "real-person-1" };
  const takes = ["a take", "another"].map((take) => Buffer.from(take));
  const kept: string[] = [];
  for (const audioBuffer of takes) {
    const { savedSamplePath } = await voices["voice:clone-from-recording"]({
      ...recording,
      audioBuffer,
      saveOnly: true,
    });
    kept.push(savedSamplePath!);
  }
  expect(kept.map((file) => fs.readFileSync(file))).toEqual(takes);

  const line = { text: "They never knock.", voiceId: "libraryRuth" };
  const spoken = await voices["voice:text-to-speech"](line);
  if (!spoken.success) throw new Error(spoken.error);
  const clones = await Promise.all(
    [1, 2].map(() => voices["voice:clone-from-file"]({ ...recording, filePath: spoken.audioPath })),
  );
  const samples = clones.map((clone) => (clone.success ? clone.samplePath : ""));
  expect([new Set(samples).size, samples.every((file) => fs.existsSync(file))]).toEqual([2, true]);
});
