import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { cloneSample } from "./sample-clones.ts";

afterAll(() => vi.unstubAllGlobals());

test("a recording is remembered until it is a voice", async () => {
  const studio = openFakeWindow();
  const kept = () => JSON.parse(studio.localStorage.getItem("qvtr_samples_to_clone")!);
  const dana = { name: "Dana", description: "low", actorId: "dana" };
  const answer = Promise.withResolvers();
  studio.answers["voice:clone-from-file"] = answer.promise;
  const cloning = cloneSample(dana, "/take.wav", "/kept.wav");
  expect(kept()).toMatchObject({ dana: { filePath: "/take.wav", order: expect.any(String) } });
  answer.resolve({ success: false, error: "No places left." });
  await cloning;
  expect(kept()).toEqual({
    dana: { filePath: "/take.wav", samplePath: "/kept.wav", reason: "No places left." },
  });
  studio.answers["voice:clone-from-file"] = { success: true, voiceId: "a" };
  await cloneSample(dana, "/take.wav", "/kept.wav");
  expect(kept()).toEqual({});
});
