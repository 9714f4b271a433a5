import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeEach, expect, test } from "vitest";
import type { StoryboardRequest } from "../../bridge/contracts/stills.ts";
import type { TestStudio } from "../../test/fake-desktop.ts";
import { openFilmStudio } from "../../test/film-studio.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { smallPicture } from "../../test/small-picture.ts";
import { writeJsonAtomic } from "../storage/json-file.ts";
import { projectFiles } from "../storage/project-files.ts";
import { storyboardHandlers } from "./storyboard-handlers.ts";
import { writeLookCache } from "./style-bible.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

let studio: TestStudio;
let ask: ReturnType<typeof storyboardHandlers>;
let film: string;
let media: string;

beforeEach(async () => {
  ({ studio, film, media } = await openFilmStudio(sandbox));
  ask = storyboardHandlers(studio);
});

const draw = (request: Partial<StoryboardRequest>) =>
  ask["scene:generate-storyboard"](
    { sceneNumber: 7, sceneHeading: "INT. LAMP ROOM - NIGHT", ...request },
    studio.page(),
  );
const planFile = () => path.join(film, "production/storyboards/scene-7/plan-cache.json");
const progress = () =>
  studio.desktop.pushed.map(({ payload }) => payload as { phase: string; total?: number });
const refuse = (times: number) =>
  sandbox.switch({ kind: "likeness-refusal", endpoint: "fal-ai/flux-2-pro", times });

test("a long script gets more frames than its plan has parts, each with words and a picture", async () => {
  const shot = (description: string) => ({ description, prompt: description, duration: 6 });
  const chunks = [{ shots: [shot("She climbs")] }, { shots: [shot("The lamp"), shot("Her hand")] }];
  await sandbox.reply("google", { masterPrompt: "Ink", chunks });
  await sandbox.reply("google", {
    frames: [
      { index: 1, scriptBeat: "The lamp is warm.", description: "Close-up of brass" },
      { index: 9, scriptBeat: "Nowhere", description: "Nothing" },
    ],
  });
  await refuse(1);
  const headings = ["EXT. ROCK - NIGHT", "INT. LAMP ROOM - CONTINUOUS"];
  const scenes = headings.map((heading, i) => ({ number: i + 6, heading }));
  writeJsonAtomic(path.join(film, projectFiles.scenes), scenes);
  const answer = await draw({ sceneHeading: headings[1], scriptContent: "word ".repeat(110) });
  if (!answer.success) throw new Error(answer.error);
  expect(answer.chunkCount).toBe(3);
  expect(answer.frames.map(({ index, scriptBeat }) => [index, scriptBeat])).toEqual([
    [0, "She climbs"],
    [1, "The lamp is warm."],
    [2, "The lamp"],
  ]);
  expect(answer.frames[2]!.description).toMatch(
    /^Cinematic film\. INT\. LAMP ROOM - NIGHT\. Wide establishing/,
  );
  const [failed] = answer.frames.filter(({ success }) => !success);
  expect(failed).toMatchObject({ path: "", error: expect.stringContaining("likeness") });
  for (const { success, path: file } of answer.frames) if (success) expect(fs.existsSync(file)).toBe(true);
  const plan = JSON.parse(fs.readFileSync(planFile(), "utf8"));
  expect(plan.chunks[2]).toMatchObject({ chunkIndex: 2, shots: [shot("The lamp")], startsAt: 18 });
});

test("a given first frame stays as it is, and the others are painted in its place", async () => {
  const anchorFramePath = await smallPicture(path.join(studio.folders.home, "opening.jpg"));
  const answer = await draw({ anchorFramePath, frameCountOverride: 2 });
  if (!answer.success) throw new Error(answer.error);
  const [first, second] = answer.frames;
  expect(answer.frames.map(({ index }) => index)).toEqual([0, 1]);
  expect(path.basename(second!.path)).toBe("frame-1.jpg");
  expect(fs.readFileSync(first!.path)).toEqual(fs.readFileSync(anchorFramePath));
  expect(progress().map(({ phase, total }) => [phase, total])).toEqual([
    ["planning", undefined],
    ["describing", undefined],
    ["generating", 2],
    ["generating", 2],
    ["done", undefined],
  ]);
  expect((await sandbox.orders("flux-2-pro/edit")).at(-1)?.prompt).toMatch(/^Image 1 is a Location/);
});

test("a storyboard without a single painted frame leaves the one before it alone", async () => {
  fs.mkdirSync(path.dirname(planFile()), { recursive: true });
  fs.writeFileSync(planFile(), "the plan before");
  const anchorFramePath = await smallPicture(path.join(studio.folders.home, "opening.jpg"));
  await refuse(2);
  const answer = await draw({ anchorFramePath, frameCountOverride: 3 });
  expect(answer).toEqual({ success: false, error: expect.stringContaining("likeness") });
  expect(fs.readFileSync(planFile(), "utf8")).toBe("the plan before");
  expect(fs.readdirSync(path.join(media, "Storyboards/scene-7"))).toEqual([]);
  expect(studio.desktop.jobsAwake).toBe(0);

  expect(await draw({ frameCountOverride: 0 })).toEqual({ success: true, frames: [], chunkCount: 0 });
  expect(fs.readFileSync(planFile(), "utf8")).toBe("the plan before");
  expect(progress().at(-1)).toEqual({ phase: "planning" });
});

test("a storyboard shows the cast in the look of its scene, also after a take in another one", async () => {
  writeLookCache(film, { active_style: "noir" });
  const headshot = await smallPicture(`${studio.folders.home}/ann.jpg`);
  const tests = `${media}/ScreenTests/scene-7`;
  await smallPicture(`${tests}/ann__noir__loc-none__1773500960002.jpg`);
  const shown = async () => {
    const actors = [{ actorName: "Ann", styledHeadshotPath: headshot }];
    await draw({ frameCountOverride: 1, actors, look: { directingStyle: "Western" } });
    return (await sandbox.orders("flux-2-pro/edit")).at(-1)?.image_urls;
  };
  expect(await shown()).toEqual([expect.stringMatching(/ann\.jpg$/)]);
  await smallPicture(`${tests}/ann__western__loc-none__1773500960001.jpg`);
  expect(await shown()).toEqual([expect.stringContaining("ann__western")]);
});

test("a storyboard plays in the scene's place, which its opening frame shows once there is one", async () => {
  const [quay, opening] = await Promise.all(
    ["quay", "opening"].map((name) => smallPicture(`${studio.folders.home}/${name}.jpg`)),
  );
  const place = async () => {
    await draw({ frameCountOverride: 1, locationImagePath: quay });
    return (await sandbox.orders("flux-2-pro/edit")).at(-1)?.image_urls;
  };
  expect(await place()).toEqual([expect.stringContaining("quay")]);
  fs.mkdirSync(path.join(film, "director"), { recursive: true });
  const scene = { anchorFrames: [{ id: "1", imagePath: opening }] };
  fs.writeFileSync(path.join(film, "director/scene-continuity.json"), JSON.stringify({ "scene-7": scene }));
  expect(await place()).toEqual([expect.stringContaining("opening")]);
});

test("an opening is painted from a note, with the cast as the scene shows them", async () => {
  const { home } = studio.folders;
  const [ann, bo] = [await smallPicture(`${home}/ann.jpg`), await smallPicture(`${home}/bo.jpg`)];
  await smallPicture(`${media}/ScreenTests/scene-7/ann__western__loc-none__1773500960000.jpg`);
  const answer = await ask["scene:generate-keyframe"](
    {
      sceneNumber: 7,
      sceneHeading: "INT. LAMP ROOM - NIGHT",
      notes: "Storm light",
      look: { directingStyle: "Western", aspectRatio: "9:16" },
      actors: [
        { actorName: "Ann", headshotPath: ann, wardrobe: "a green coat" },
        { actorName: "Bo", headshotPath: bo },
        { characterName: "MATE", physicalDescription: "A sailor", headshotPath: "/gone.jpg" },
      ],
    },
    studio.page(),
  );
  if (!answer.success) throw new Error(answer.error);
  expect(path.dirname(answer.path)).toBe(path.join(media, "OpeningFrames/scene-7"));
  const [order] = (await sandbox.orders("flux-2-pro/edit")).slice(-1);
  expect(order?.image_urls?.map((url) => url.match(/(ann__|bo)/)?.[0])).toEqual(["ann__", "bo"]);
  expect(order?.prompt).toMatch(/Storm light.* A sailor/);
  expect(order?.image_size).toBe("portrait_16_9");
});
