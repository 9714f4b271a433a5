import { afterAll, expect, test } from "vitest";
import { notedRun } from "../../../test/director-run.ts";
import { openFilmStudio } from "../../../test/film-studio.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { filmOnOmni } from "./omni.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

test("a take says when a part of the scene is missing", async () => {
  const { studio, media } = await openFilmStudio(sandbox);
  const request = { sceneNumber: 4, sceneHeading: "EXT. PIER", sceneText: "Gulls." };
  const length = { targetSceneDuration: 15, maxChunks: 1 };
  const styleContext = { aspectRatio: "9:16" };
  const run = notedRun(studio, `${media}/Takes/scene-4`, { ...request, ...length, styleContext });
  const filmed = filmOnOmni(run);
  const omni = "gemini-omni-flash";
  await expect.poll(async () => (await sandbox.orders(omni)).length).toBe(1);
  // The extension, and the clip that takes its place.
  for (let i = 0; i < 2; i++) await sandbox.switch({ kind: "content-refusal", endpoint: omni });
  const { take } = await filmed;
  expect(take).toMatchObject({ segmentCount: 1, usedElevenLabsAudio: false });
  expect(run.warnings).toEqual([
    expect.stringMatching(/^Gemini Omni Flash could not film 1 of this scene's 2 segments/),
  ]);
  expect((await sandbox.orders(omni))[0]).toMatchObject({ aspect_ratio: "9:16" });
  expect(run.phases).toContain("shooting 2 2");
});
