import { afterAll, beforeEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { isPicture } from "../../kit/dropped-files.ts";
import { useCastStore } from "../../stores/cast.ts";
import { type Creation, creationAt, endCreation } from "../create/creation.ts";
import { acceptPackageVoice, designVoiceFromForm } from "../voice/design-voices.ts";
import { hearClonedVoice } from "./own-voice.ts";
import { handlePhotoDrop } from "./photos.ts";
import { receiveShots } from "./received-shots.ts";
import { saveRealPersonActor, stillComing } from "./save-person.ts";
import {
  renderAllShots,
  rerenderAllWithDescription,
  reshootTestPortrait,
  shootTestPortrait,
} from "./test-shoot.ts";

let studio: ReturnType<typeof openFakeWindow>;
let creation: Creation;
beforeEach(() => {
  if (creation) endCreation(creation);
  studio = openFakeWindow();
  useCastStore.setState({ actors: [] });
  creation = creationAt("board");
  creation.typed.setState({ name: "Dana", hollywoodDescription: "Moves like a dancer." });
});
afterAll(() => vi.unstubAllGlobals());

const asked = (channel: string) =>
  studio.requests.filter((request) => request.channel === channel).map(({ argument }) => argument as never);
const person = () => creation.person.getState();
const actors = () => useCastStore.getState().actors;

/** The first portrait makes the actor. */
async function shoot(images: object = { portrait: "/dana/portrait.jpg" }) {
  studio.answers["actor:create-real-person"] = {
    success: true,
    actor: {
      id: "real-person-1",
      name: "Dana",
      createdAt: "2026-01-01T00:00:00Z",
      synthesizedDescription: "Bible.",
      headshotPath: null,
      images,
      generatedImages: Object.entries(images).map(([type, path]) => ({ type, path })),
    },
  };
  await shootTestPortrait(creation);
}

test("dropped photos fill the empty slots, and all of them when none is empty", async () => {
  const files = (count: number) =>
    Array.from({ length: count }, (_, index) => ({ name: `${index}.HEIC`, type: "" }) as File);
  expect([{ name: "notes.pdf", type: "application/pdf" }, ...files(1)].map(isPicture)).toEqual([false, true]);
  const ask = async (_: string, { request }: { request: number }) =>
    window.filesToLocate!.get(request)!.map(({ name }) => name);
  Object.assign(window, { desktopChrome: { ask } });
  creation.person.setState({ photos: [null, null, "/c", null, null] });
  studio.answers["image:save-to-project"] = { success: true, filePath: "/new" };
  await handlePhotoDrop(creation, files(7));
  expect(person().photos).toEqual(["/new", "/new", "/c", "/new", "/new"]);
  studio.answers["image:save-to-project"] = { success: true, filePath: "/newer" };
  await handlePhotoDrop(creation, files(2));
  expect(person().photos).toEqual(["/newer", "/newer", "/c", "/new", "/new"]);
});

test("notes add up over re-shoots, and new shots join the actor", async () => {
  await shoot();
  const shots = (images: object) => {
    studio.answers["actor:rerender-images"] = { success: true, images };
  };
  shots({ portrait: "/dana/portrait.jpg" });
  for (const notes of ["Darker.", "Closer."]) {
    creation.person.setState({ notes });
    await reshootTestPortrait(creation);
  }
  expect(asked("actor:rerender-images")).toMatchObject([
    { hollywoodDescription: "Moves like a dancer.\n\nDirector notes: Darker." },
    { hollywoodDescription: "Moves like a dancer.\n\nDirector notes: Darker.\n\nDirector notes: Closer." },
  ]);

  studio.answers["actor:rerender-images"] = { success: false, error: "busy" };
  await renderAllShots(creation);
  expect(person()).toMatchObject({ shoot: "done", shootError: "busy" });
  // The connection broke off after the first one.
  shots({ closeUp: "/dana/closeUp.jpg" });
  await renderAllShots(creation);
  await renderAllShots(creation);
  const taken = asked("actor:rerender-images").map(({ renderOptions }: { renderOptions: object }) =>
    Object.keys(renderOptions),
  );
  expect(taken.slice(-2)).toEqual([
    ["threeQuarter", "fullBody", "closeUp"],
    ["threeQuarter", "fullBody"],
  ]);
  creation.person.setState({ bible: "New bible.", description: "New words.", primary: "closeUp" });
  await rerenderAllWithDescription(creation);
  creation.person.setState({ bible: "Never rendered." });
  saveRealPersonActor(creation);
  expect(actors()).toMatchObject([
    {
      id: "real-person-1",
      headshotPath: "/dana/closeUp.jpg",
      synthesizedDescription: "New bible.",
      hollywoodDescription: "New words.",
      generatedImages: [{ type: "portrait" }, { type: "closeUp" }],
      createdAt: new Date("2026-01-01T00:00:00Z"),
    },
  ]);
  expect(actors()[0]).not.toHaveProperty("voiceSource");
});

test("a shoot goes by the photos that are in the slots, and only other ones are sent again", async () => {
  vi.stubGlobal("fetch", async (url: string) => new Response(url.slice(-5, -4)));
  class Reader {
    result = "";
    onload = () => {};
    async readAsDataURL(photo: Blob) {
      this.result = `data:image/jpeg;base64,${btoa(await photo.text())}`;
      this.onload();
    }
  }
  vi.stubGlobal("FileReader", Reader);
  const photos = () =>
    [...asked("actor:create-real-person"), ...asked("actor:rerender-images")].map(
      ({ referencePhotosBase64 }: { referencePhotosBase64: { data: string }[] }) =>
        referencePhotosBase64.map(({ data }) => atob(data)).join(""),
    );
  creation.person.setState({ photos: ["/a.jpg", "/b.jpg", "/c.jpg", null, null] });
  await shoot();
  studio.answers["actor:rerender-images"] = { success: false, error: "busy" };
  await reshootTestPortrait(creation);
  creation.person.setState({ photos: ["/a.jpg", "/x.jpg", "/c.jpg", null, null] });
  await reshootTestPortrait(creation);
  studio.answers["actor:rerender-images"] = { success: true, images: {} };
  await reshootTestPortrait(creation);
  await reshootTestPortrait(creation);
  expect(photos()).toEqual(["abc", "", "axc", "axc", ""]);
});

test("nobody is saved while their voices are being designed, for they would be lost", async () => {
  await shoot();
  const designed = Promise.withResolvers();
  studio.answers["voice:enhance-prompt"] = { success: true, enhanced: "A voice." };
  studio.answers["voice:design-from-text"] = designed.promise;
  const design = designVoiceFromForm(creation);
  creation.voice.setState({ isOpen: false });
  expect(stillComing(creation)).toBe("The voices are still being designed");
  designed.resolve({ success: true, previews: [{ generatedVoiceId: "one" }] });
  await design;
  expect([stillComing(creation), creation.voice.getState().isOpen]).toEqual([undefined, true]);

  const saved = Promise.withResolvers();
  studio.answers["voice:save-designed"] = saved.promise;
  const accept = acceptPackageVoice(creation);
  expect(stillComing(creation)).toBe("The voice is still being saved");
  saved.resolve({ success: true, voiceId: "one" });
  await accept;
  expect([stillComing(creation), creation.voice.getState().accepted?.voiceId]).toEqual([undefined, "one"]);
});

test("a refused portrait says why, and its words are gone when others bring one", async () => {
  const shooting = shoot({});
  studio.push("actor:creation-progress", { phase: "generating", message: "failed", error: "Declined." });
  await shooting;
  expect(person()).toMatchObject({ shoot: "test-shot", shootError: "Declined." });

  const texts = () => {
    const { actor, bible } = person();
    return [bible, actor?.synthesizedDescription, actor?.description, actor?.hollywoodDescription];
  };
  studio.answers["actor:rerender-images"] = { success: true, images: { portrait: "/dana/portrait.jpg" } };
  creation.person.setState({ description: "Sits like a cat." });
  await reshootTestPortrait(creation);
  expect(texts()).toEqual(Array(4).fill("Sits like a cat."));
  // From now on a re-shoot only tries words.
  creation.person.setState({ notes: "Darker." });
  await reshootTestPortrait(creation);
  expect(texts()).toEqual(Array(4).fill("Sits like a cat."));
});

test("shots that were on their way when the window closed arrive in the next one", async () => {
  const answer = (result: object) => {
    studio.answers["orders:answer"] = { success: true, ...result };
  };
  answer({ actor: { id: "real-person-2", name: "Dana", images: { portrait: "/p.jpg" } } });
  creation.person.setState({ order: "person", shoot: "shooting-test" });
  await receiveShots(creation, "person");
  expect(person()).toMatchObject({ shoot: "test-shot", shootError: null, order: null });
  answer({ images: { closeUp: "/c.jpg" } });
  creation.person.setState({ order: "portraits", shoot: "rendering-all" });
  await receiveShots(creation, "portraits");
  expect(person()).toMatchObject({
    shoot: "done",
    isRendering: false,
    actor: { images: { portrait: "/p.jpg", closeUp: "/c.jpg" } },
  });
  // Until they are written down, a studio that dies has them still.
  expect(asked("orders:close")).not.toContainEqual(["portraits"]);
  await vi.waitFor(() =>
    expect(asked("orders:close")).toEqual(expect.arrayContaining([["person"], ["portraits"]])),
  );
});

test("the recording is kept first, becomes the actor's voice, and leaves no trial voice behind", async () => {
  await shoot();
  studio.answers["unfinished:keep-recording"] = { success: true, filePath: "/unfinished/recording.webm" };
  creation.recorder.recording.setState({ phase: "done", seconds: 12, take: new Blob(["hum"]) });
  await vi.waitFor(() => expect(person().recording).toMatchObject({ seconds: 12 }));
  creation.voice.setState({ line: "They never knock." });
  studio.answers["voice:clone-from-recording"] = { success: true, voiceId: "trial" };
  studio.answers["voice:text-to-speech"] = { success: false, error: "busy" };
  await hearClonedVoice(creation);
  expect([creation.voice.getState(), asked("voice:delete")]).toMatchObject([
    { error: "busy", status: null },
    [{ voiceId: "trial" }],
  ]);

  studio.answers["voice:clone-from-file"] = { success: true, voiceId: "own" };
  const keep = Promise.withResolvers();
  studio.answers["voice:clone-from-recording"] = keep.promise;
  studio.requests.length = 0;
  creation.screen.setState({ storedActorId: saveRealPersonActor(creation) });
  endCreation(creation);
  expect(actors()[0]).toMatchObject({ voiceSource: "cloned", voiceDescription: "Cloned from recording" });
  expect(asked("unfinished:forget")).toEqual([]);
  keep.resolve({ success: true, savedSamplePath: "/dana/voice-sample.wav" });
  await vi.waitFor(() => expect(actors()[0]).toMatchObject({ voiceId: "own" }));
  expect(actors()[0]).toMatchObject({ voiceSamplePath: "/dana/voice-sample.wav" });
  expect(asked("voice:clone-from-file")).toMatchObject([{ filePath: "/dana/voice-sample.wav" }]);
  expect(asked("unfinished:forget")).toEqual([{ names: [expect.stringMatching(/^recording/)] }]);
});
