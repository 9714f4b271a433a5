import fs from "node:fs";
import path from "node:path";
import sharp from "sharp";
import { afterAll, beforeEach, expect, test } from "vitest";
import { knownOf } from "../../../common/cast/appearance.ts";
import type { RealPersonRequest, SittingPerson } from "../../../common/cast/real-person.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import { googleModels } from "../../../common/google-models.ts";
import { createTestStudio, type TestStudio } from "../../../test/fake-desktop.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { orderInWork } from "../../order-in-work.ts";
import { changeActorLibrary, libraryFile, readActorLibrary } from "../../storage/actor-library.ts";
import { headshotHandlers } from "../pictures.ts";
import { realPersonHandlers } from "./handlers.ts";

const pictureModel = googleModels.pictures[0].name;

const sandbox = await startSandbox();
afterAll(sandbox.stop);

let studio: TestStudio;
let casting: ReturnType<typeof realPersonHandlers>;

beforeEach(() => {
  studio = createTestStudio({ env: { ...sandbox.settings } });
  casting = realPersonHandlers(studio);
});

/** As a phone takes it: large, and lying on its side. */
async function phonePhoto() {
  const photo = sharp({ create: { width: 2400, height: 1200, channels: 3, background: "#aa8866" } });
  return photo.withMetadata({ orientation: 6 }).jpeg().toBuffer();
}

async function create(person: Partial<RealPersonRequest> = {}): Promise<ActorRecord> {
  const answer = await casting["actor:create-real-person"](
    {
      vitals: { name: "Dana", age: Number.NaN, build: "athletic" },
      hollywoodDescription: "Moves like a dancer.",
      referencePhotosBase64: [],
      renderOptions: { portrait: true },
      ...person,
    },
    studio.page(),
  );
  if (!answer.success) throw new Error(answer.error);
  return answer.actor;
}

const rerender = (actorId: string, rest: object) =>
  casting["actor:rerender-images"](
    {
      actorId,
      hollywoodDescription: "New words.",
      synthesizedDescription: "New bible.",
      renderOptions: {},
      ...rest,
    },
    studio.page(),
  );

const progress = () =>
  studio.desktop.pushed.map(({ payload }) => {
    const { phase, current, message } = payload as { phase: string; current?: number; message: string };
    return phase === "generating" ? `${current} ${message}` : phase;
  });

test("photos become an actor, and new portraits join the old ones", async () => {
  const photo = await phonePhoto();
  const sent = { data: photo.toString("base64"), mimeType: "image/webp" };
  const actor = await create({ referencePhotosBase64: [sent] });
  expect(actor).toMatchObject({ name: "Dana", age: 30, build: "athletic", referencePhotoCount: 1 });
  expect(knownOf(actor)).not.toHaveProperty("age");
  expect(progress()).toEqual([
    "synthesizing",
    "0 Generating your actor card...",
    "1 Generated Portrait headshot",
    "saving",
    "complete",
  ]);
  const folder = path.join(studio.folders.actors, actor.id);
  expect(fs.readFileSync(path.join(folder, "references/ref_1.jpg"))).toEqual(photo);
  const { body } = (await sandbox.requests(pictureModel)).at(-1)! as {
    body: { contents: { parts: { inlineData?: { data: string; mimeType: string } }[] }[] };
  };
  const { inlineData } = body.contents[0]!.parts[1]!;
  expect(inlineData!.mimeType).toBe("image/jpeg");
  const seen = await sharp(Buffer.from(inlineData!.data, "base64")).metadata();
  expect([seen.width, seen.height]).toEqual([1024, 2048]);

  const more = { data: sent.data, mimeType: "image/png" };
  const renderOptions = { threeQuarter: true, alternativeLook: true };
  const answer = await rerender(actor.id, { renderOptions, referencePhotosBase64: [more] });
  const files = Object.fromEntries(
    ["portrait", "threeQuarter", "alternativeLook"].map((kind) => [kind, path.join(folder, `${kind}.jpg`)]),
  );
  const { portrait, ...made } = files;
  expect(answer).toEqual({ success: true, images: made });
  // Whoever is seen on a photo that was taken out has no part in the new ones.
  expect(fs.readdirSync(path.join(folder, "references"))).toEqual(["ref_2.png"]);
  expect(readActorLibrary(studio.folders)).toMatchObject([
    {
      images: { portrait, ...made },
      generatedImages: Object.entries(files).map(([type, path]) => ({ type, path })),
      headshotPath: files.threeQuarter,
      hollywoodDescription: "New words.",
      referencePhotoCount: 1,
    },
  ]);
});

test("a new look is painted after their photos, and that of a copy after the headshot", async () => {
  const photo = { data: (await phonePhoto()).toString("base64"), mimeType: "image/jpeg" };
  const { id, headshotPath } = await create({ referencePhotosBase64: [photo, photo] });
  const paint = async (person?: SittingPerson) => {
    const request = { prompt: "Older, with a beard.", actorId: "actor-custom-1", person };
    expect(await headshotHandlers(studio)["image:generate-headshot"](request)).toMatchObject({
      success: true,
    });
    const { body } = (await sandbox.requests(pictureModel)).at(-1)!;
    const { parts } = (body as { contents: { parts: { text?: string }[] }[] }).contents[0]!;
    return [parts.length - 1, parts[0]!.text!.includes("reference photos")];
  };
  expect(await paint({ id, headshotPath })).toEqual([2, true]);
  expect(await paint({ id: "copy", headshotPath })).toEqual([1, true]);
  expect(await paint()).toEqual([0, false]);
});

test("an actor without one picture is saved all the same, and one without photos can't be painted again", async () => {
  await sandbox.switch({ kind: "content-refusal", endpoint: pictureModel });
  const actor = await create();
  expect(actor).toMatchObject({ headshotPath: null, images: {}, generatedImages: [] });
  expect(progress()).toContain("1 Portrait headshot failed — continuing");
  expect(readActorLibrary(studio.folders)).toMatchObject([{ id: actor.id }]);

  studio.desktop.pushed.length = 0;
  changeActorLibrary(studio.folders, (actors) => [...actors, { id: "ada", name: "Ada" }]);
  expect(await rerender("ada", {})).toEqual({
    success: false,
    error: "Reference photos not found — cannot re-render.",
  });
  expect(studio.desktop.pushed).toEqual([]);
});

test("a library that can't be read stays as it is, and an error of the bible ends the creation", async () => {
  const library = libraryFile(studio.folders);
  fs.mkdirSync(path.dirname(library), { recursive: true });
  fs.writeFileSync(library, '[{"id": "ad');
  expect((await create()).name).toBe("Dana");
  expect(fs.readFileSync(library, "utf8")).toBe('[{"id": "ad');

  await sandbox.switch({ kind: "overloaded", endpoint: "google", times: 3 * googleModels.texts.length });
  await expect(create()).rejects.toThrow("The model is overloaded.");
  expect(progress().at(-1)).toBe("error");
});

test("somebody who is ordered is in the library when the film-maker saves them, and not before", async () => {
  const actor = await orderInWork.run({ id: "person", note() {} }, () => create());
  expect(actor.images?.portrait).toBeTruthy();
  expect(readActorLibrary(studio.folders)).toEqual([]);
});
