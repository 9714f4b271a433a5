/*
 * Checks, against a fake window with scripted answers, that samples and voices aren't lost or left
 * over when cloning fails or the window closes.
 */
import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useCastStore } from "../../stores/cast.ts";
import { awaitClones, cloneSample } from "./sample-clones.ts";

afterAll(() => vi.unstubAllGlobals());

test("a recording is remembered until it is a voice", async () => {
  const studio = openFakeWindow();
  // Parsed anew at each call, so every check sees what storage holds at that moment.
  const kept = () => JSON.parse(studio.localStorage.getItem("qvtr_samples_to_clone")!);
  const dana = { name: "Dana", description: "low", actorId: "dana" };
  // Left open on purpose: the entry has to be in storage while the request still runs, not only
  // after it.
  const answer = Promise.withResolvers();
  studio.answers["voice:clone-from-file"] = answer.promise;
  const cloning = cloneSample(dana, "/take.wav", "/kept.wav");
  expect(kept()).toMatchObject({ dana: { filePath: "/take.wav", order: expect.any(String) } });
  answer.resolve({ success: false, error: "No places left." });
  await cloning;
  // After a refusal the reason stands in place of the order, and both paths stay, so the sample
  // can be tried again.
  expect(kept()).toEqual({
    dana: { filePath: "/take.wav", samplePath: "/kept.wav", reason: "No places left." },
  });
  studio.answers["voice:clone-from-file"] = { success: true, voiceId: "a" };
  await cloneSample(dana, "/take.wav", "/kept.wav");
  expect(kept()).toEqual({});
});

test("a voice that was only tried when the window closed leaves the account", async () => {
  const studio = openFakeWindow();
  // This actor has the voice "dana", so of the two orders answered below only "tried" belongs to
  // nobody.
  useCastStore.getState().createActor({ name: "Dana", voiceId: "dana" });
  const order = (id: string) => ({ id, kind: "clone", place: id, about: {} });
  studio.answers["orders:list"] = ["dana", "tried"].map(order);
  studio.answers["orders:answer"] = (voiceId: string) => ({ success: true, voiceId });
  await awaitClones();
  const deleted = () => studio.requests.filter(({ channel }) => channel === "voice:delete");
  // Matching the whole array also checks its length, so a deletion of Dana's voice would fail the
  // test.
  await vi.waitFor(() => expect(deleted()).toMatchObject([{ argument: { voiceId: "tried" } }]));
});
