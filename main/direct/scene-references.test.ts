import fs from "node:fs";
import path from "node:path";
import sharp from "sharp";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { DirectorCastMember, DirectorRequest } from "../../common/direct/request.ts";
import { castMember, notedRun } from "../../test/director-run.ts";
import type { TestStudio } from "../../test/fake-desktop.ts";
import { openFilmStudio } from "../../test/film-studio.ts";
import { startSandbox, type TestSandbox } from "../../test/sandbox.ts";
import { changeScene } from "../storage/film-change.ts";
import { filmPart } from "../storage/film-part.ts";
import { prepareScene } from "./prepare-scene.ts";
import { gatherReferences } from "./scene-references.ts";

let sandbox: TestSandbox;
let studio: TestStudio;
let film: string;
let media: string;
let ann: DirectorCastMember;
let bob: DirectorCastMember;

beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());

beforeEach(async () => {
  for (const level of ["log", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  ({ studio, film, media } = await openFilmStudio(sandbox));
  const player = async (characterName: string, colour: string) =>
    castMember(characterName, {
      actorId: `actor-${characterName}`,
      headshotPath: await picture(path.join(studio.folders.home, `${characterName}.png`), colour),
    });
  [ann, bob] = [await player("ANN", "#c99a75"), await player("BOB", "#553322")];
});

async function picture(file: string, background = "#336699"): Promise<string> {
  fs.mkdirSync(path.dirname(file), { recursive: true });
  await sharp({ create: { width: 64, height: 64, channels: 3, background } }).toFile(file);
  return file;
}

const sceneText = `EXT. QUAY - DUSK
[ACTION: Ann and Bob wait for the boat.]
ANN
It is late.`;

/** What a take finds and paints. */
async function gather(more: Partial<DirectorRequest> = {}) {
  const request = {
    ...{ sceneNumber: 4, sceneHeading: "EXT. QUAY - DUSK", sceneText, actors: [ann, bob] },
    styleContext: { directingStyle: "Film noir", aspectRatio: "2.39:1" },
    ...more,
  };
  const run = notedRun(studio, path.join(media, "Takes/scene-4"), request);
  const before = (await painted()).length;
  const references = await gatherReferences(run, await prepareScene(run));
  const pictures = (await painted()).slice(before).map(({ body }) => body as { prompt: string });
  return { references, pictures, warnings: run.warnings };
}

const painted = async () =>
  (await sandbox.requests("queue.fal.run")).filter(({ method }) => method === "POST");
const filesOf = ({ references }: Awaited<ReturnType<typeof gather>>) => {
  const { cast, locationPlate, openingFrame } = references;
  const files = cast.map(({ face, refUrls, wardrobe }) => [face, nameIn(refUrls[0]!), wardrobe]);
  return [locationPlate?.path, openingFrame?.path, files];
};
const nameIn = (url: string) => url.replace(/^.*\/[0-9a-f-]{36}-/, "");
const storedScene = () => filmPart(studio, film, "sceneContinuity")["scene-4"];

test("the second take of a scene has the same place, faces, clothes and first frame, and paints nothing", async () => {
  const first = await gather();
  // For each of the two a headshot in the film's look, a close-up and a screen test; the place; the first frame.
  expect([first.pictures.length, first.warnings]).toEqual([8, []]);
  expect(first.references.cast.map(({ characterName }) => characterName)).toEqual(["ANN", "BOB"]);
  const { characterWardrobe, openingPresence, locationDescription } = storedScene()!;
  expect(Object.keys({ ...characterWardrobe })).toEqual(["ANN", "BOB"]);
  expect(Object.keys({ ...openingPresence })).toEqual(["ANN", "BOB"]);
  expect(locationDescription).toBe(first.references.locationDescription);

  const second = await gather();
  expect(second.pictures).toEqual([]);
  expect(filesOf(second)).toEqual(filesOf(first));
  // The window has saved the scene as it knows it, and another scene was filmed in a look of its own.
  changeScene(studio, film, 4, () => ({ locationDescription: "", characters: {} }));
  await gather({ sceneNumber: 5, actors: [], styleContext: { directingStyle: "Western" } });
  expect((await gather()).pictures).toEqual([]);
});
