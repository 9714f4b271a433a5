import { afterAll, beforeEach, describe, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useCastStore } from "../../stores/cast.ts";
import { deleteForGood } from "../profile/danger-zone.tsx";
import { acceptVoice, tryLine, voiceFields } from "../voice/voice-choice.ts";
import { formNow, setFormField } from "./actor-form.ts";
import { type Creation, creationAt, endCreation } from "./creation.ts";
import { askForViews, redoView, viewsOf } from "./views.ts";

let studio: ReturnType<typeof openFakeWindow>;
let creation: Creation;
beforeEach(() => {
  studio = openFakeWindow();
  useCastStore.setState({ actors: [] });
  if (creation) endCreation(creation);
  studio.requests.length = 0;
  creation = creationAt("board");
});
afterAll(() => vi.unstubAllGlobals());

const asked = (channel: string) =>
  studio.requests.filter((request) => request.channel === channel).map(({ argument }) => argument);

test("an unfinished actor waits at its place, over the actor as they are now", () => {
  const id = useCastStore.getState().createActor({ name: "Ada", age: 40, hairColor: "red" });
  const edit = () => creationAt(`actor ${id}`, { editActorId: id });
  setFormField(creation, "name", "Ben");
  setFormField(edit(), "name", "Ida");
  useCastStore.getState().updateActor(id, { age: 41 }, "Vitals updated");
  expect(formNow(edit())).toMatchObject({ name: "Ida", age: 41, hairColor: "red" });
  expect(formNow(creationAt("board")).name).toBe("Ben");
  endCreation(edit());
  endCreation(creation);
  expect([formNow(edit()).name, formNow(creationAt("board")).name]).toEqual(["Ada", ""]);
  endCreation(edit());
});

describe("voices", () => {
  const words = { name: "Ada Voice", description: "low" };
  const preview = (generatedVoiceId: string) => ({
    generatedVoiceId,
    audioBase64: "",
    text: "",
    mediaType: "audio/mpeg",
  });
  const saves = (voiceId: string) => {
    studio.answers["voice:save-designed"] = {
      success: true,
      voiceId,
      samplePath: `/${voiceId}.mp3`,
      ...words,
    };
  };
  const deleted = () => asked("voice:delete").map((argument) => (argument as { voiceId: string }).voiceId);
  const accepted = () => creation.voice.getState().accepted?.voiceId;
  beforeEach(() => {
    studio.answers["voice:text-to-speech"] = { success: false, error: "busy" };
    creation.voice.setState({ previews: [preview("one"), preview("two")], line: "They never knock." });
  });

  test("that were only tried leave the account, and the accepted one is the actor's", async () => {
    saves("a");
    await tryLine(creation, words);
    await tryLine(creation, words);
    expect(asked("voice:save-designed")).toEqual([{ ...words, generatedVoiceId: "one" }]);
    expect(creation.voice.getState()).toMatchObject({ error: "busy", status: null, accepted: null });
    saves("b");
    creation.voice.setState({ selected: 1 });
    await tryLine(creation, words);
    expect(deleted()).toEqual(["a"]);

    saves("c");
    expect(await acceptVoice(creation, words)).toBe(true);
    expect(deleted()).toEqual(["a", "b"]);
    useCastStore.getState().createActor({ name: "Ada", ...voiceFields(creation.voice.getState().accepted) });
    endCreation(creation);
    expect(deleted()).toEqual(["a", "b"]);
    expect(useCastStore.getState().actors[0]).toMatchObject({ voiceId: "c", voiceSamplePath: "/c.mp3" });
  });

  test("that were chosen for an actor who is deleted before the change is saved leave the account", async () => {
    const id = useCastStore.getState().createActor({ name: "Ada", voiceId: "ada" });
    const edit = creationAt(`actor ${id}`, { editActorId: id });
    edit.voice.setState({ previews: [preview("one")] });
    saves("a");
    await acceptVoice(edit, words);
    deleteForGood(id);
    expect([useCastStore.getState().actors, deleted()]).toEqual([[], ["a"]]);
  });

  test("that can't be saved again serve as they were tried; without a try the reason shows", async () => {
    studio.answers["voice:save-designed"] = { success: false, error: "No places left." };
    expect(await acceptVoice(creation, words)).toBe(false);
    expect(creation.voice.getState()).toMatchObject({ error: "No places left.", accepted: null });
    saves("a");
    await tryLine(creation, words);
    studio.answers["voice:save-designed"] = { success: false, error: "No places left." };
    expect(await acceptVoice(creation, words)).toBe(true);
    expect([accepted(), deleted()]).toEqual(["a", []]);
    endCreation(creation);
    expect(deleted()).toEqual(["a"]);
  });

  test("speak the same line again at no cost", async () => {
    saves("a");
    studio.answers["voice:text-to-speech"] = { success: true, audioPath: "/line.mp3" };
    await tryLine(creation, words);
    await tryLine(creation, words);
    expect(asked("voice:text-to-speech")).toHaveLength(1);
    creation.voice.setState({ line: "Stand up straight." });
    await tryLine(creation, words);
    expect(asked("voice:text-to-speech")).toHaveLength(2);
  });

  test("that the service gives the same id twice are not deleted under the actor", async () => {
    saves("a");
    await tryLine(creation, words);
    await acceptVoice(creation, words);
    expect([accepted(), deleted()]).toEqual(["a", []]);
  });
});

test("a face gets its views once, and whoever has it by then gets them too", async () => {
  const face = { headshotPath: "/face.png", actorDescription: "female", workingActorId: "actor-custom-1" };
  const images = ["headshot", "profile"].map((type) => ({ type, path: `/${type}.png` }));
  const photo = { type: "photo_1", path: "/photo.png" };
  studio.answers["image:generate-reference-pack"] = { success: true, images };
  const coming = askForViews(face);
  await askForViews(face);
  expect(viewsOf(face.headshotPath)).toEqual({ images: [], isComing: true });
  const old = { type: "back_view", path: "/old.png" };
  const { createActor } = useCastStore.getState();
  createActor({ name: "Ada", headshotPath: face.headshotPath, generatedImages: [old, photo] });
  createActor({ name: "Ben", headshotPath: "/another.png" });
  await coming;
  await askForViews(face);
  expect(asked("image:generate-reference-pack")).toHaveLength(1);
  const pictures = () => useCastStore.getState().actors.map((actor) => actor.generatedImages);
  expect(pictures()).toEqual([[...images, photo], undefined]);

  studio.answers["image:regenerate-reference"] = { success: true, imagePath: "/new.png" };
  await redoView(face, "profile");
  expect(pictures()[0]).toEqual([images[0], { type: "profile", path: "/new.png" }, photo]);
  // One that had failed.
  await redoView(face, "three_quarter");
  expect(pictures()[0]?.map(({ type }) => type)).toEqual(["headshot", "three_quarter", "profile", "photo_1"]);
  studio.answers["image:regenerate-reference"] = { success: false, error: "declined" };
  await redoView(face, "profile");
  expect(viewsOf(face.headshotPath)).toMatchObject({ error: "declined", images: pictures()[0]!.slice(0, 3) });
});
