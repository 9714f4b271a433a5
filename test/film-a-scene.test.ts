import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { DirectorRequest } from "../common/direct/request.ts";
import type { TakeRecord } from "../common/takes.ts";
import { getVideoDuration, hasAudioStream } from "../main/media/measure.ts";
import { playedMember } from "./director-run.ts";
import { placeFilm } from "./place-film.ts";
import { startSandbox } from "./sandbox.ts";
import { publishSmallClip } from "./small-clip.ts";
import { startStudio, type TestStudio } from "./studio.ts";
import { temporaryFolder } from "./temporary-folder.ts";

const home = temporaryFolder();
const sandbox = await startSandbox();
afterAll(sandbox.stop);
let studio: TestStudio;
let film: string;
let scene: DirectorRequest;

beforeAll(async () => {
  film = placeFilm(home);
  studio = await startStudio({ home, env: { ...sandbox.settings } });
  await studio.signIn();
  const nora = await playedMember(home, "NORA", "#c99a75");
  const tomas = await playedMember(home, "TOMAS", "#553322");
  scene = {
    ...{ sceneNumber: 1, sceneHeading: "INT. KITCHEN - NIGHT", targetSceneDuration: 8, maxChunks: 1 },
    sceneText: "INT. KITCHEN - NIGHT\nNORA\nClose the door.\nTOMAS\nIt was never open.",
    dialogueLines: [
      { characterName: "NORA", text: "Close the door.", orderIndex: 0 },
      { characterName: "TOMAS", text: "It was never open.", orderIndex: 1 },
    ],
    actors: [
      { ...nora, voiceId: "libraryHarriet" },
      { ...tomas, voiceId: "libraryWalter" },
    ],
    styleContext: { directingStyle: "Film noir", aspectRatio: "16:9" },
  };
});
afterAll(() => studio?.kill());

const takes = (): TakeRecord[] => {
  const list = path.join(film, "takes/takes.json");
  return fs.existsSync(list) ? JSON.parse(fs.readFileSync(list, "utf8")) : [];
};

/** By what their orders are sent to. */
const engines: Record<string, DirectorRequest> = {
  "fal-ai/kling-video": { videoModel: "kling-o3-pro" },
  "bytedance/seedance-2.0": { videoModel: "seedance-2.0" },
  "bytedance/seedance-2.5": { videoModel: "kling-o3-pro", engine: "seedance25" },
  "gemini-omni-flash": {},
};

test("every engine makes one take of a scene with every word of it, also when the window reloads meanwhile", async () => {
  const clip = await publishSmallClip(sandbox, 8);
  for (const [i, [engine, choice]] of Object.entries(engines).entries()) {
    await sandbox.reply(engine, { video: { url: clip } });
    await sandbox.switch({ kind: "slow", endpoint: engine, seconds: 2 });
    await studio.bridge("startDirectorPipeline", { ...scene, ...choice });
    const orders = async () =>
      (await sandbox.requests(engine)).filter(({ method }) => method === "POST").map(({ body }) => body);
    await expect.poll(async () => (await orders()).length).toBe(1);
    if (engine === "bytedance/seedance-2.5") await studio.page.reload();
    await expect.poll(() => takes().length).toBe(i + 1);

    const said = JSON.stringify(await orders()).match(/(?<=: \\")[^"]*(?=\\")/g);
    expect([engine, said]).toEqual([engine, ["Close the door.", "It was never open."]]);
    const { filePath = "" } = takes().at(-1)!.metadata;
    expect([engine, Math.round(await getVideoDuration(filePath))]).toEqual([engine, 8]);
    expect([engine, await hasAudioStream(filePath)]).toEqual([engine, true]);
  }
  const folder = path.join(studio.folders.films, "Night Shoot/Takes/scene-1");
  expect(fs.readdirSync(folder).sort()).toEqual(
    takes()
      .map(({ metadata }) => path.basename(metadata.filePath ?? ""))
      .sort(),
  );
});
