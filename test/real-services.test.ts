import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { TakeRecord } from "../common/takes.ts";
import { getVideoDuration, hasAudioStream } from "../main/media/measure.ts";
import { placeFilm, script } from "./place-film.ts";
import { startSandbox } from "./sandbox.ts";
import { smallPicture } from "./small-picture.ts";
import { startStudio, type TestStudio } from "./studio.ts";
import { temporaryFolder } from "./temporary-folder.ts";

/** Services that the studio did not start play the real ones: it knows them by its `.env` alone. */
const home = temporaryFolder();
const services = await startSandbox();
afterAll(services.stop);
let studio: TestStudio;
let film: string;

beforeAll(async () => {
  const people = await Promise.all(
    [
      { name: "NORA", voiceId: "libraryHarriet" },
      { name: "TOMAS", voiceId: "libraryWalter" },
    ].map(async ({ name, voiceId }) => ({
      role: { id: name, name, scenes: [1], sceneWardrobes: [] },
      actor: {
        ...{ id: `actor-${name}`, name: `Young ${name}`, age: 30, voiceId, voiceSource: "library" },
        headshotPath: await smallPicture(path.join(home, `${name}.png`)),
      },
      assignment: { characterName: name, actorId: `actor-${name}`, callbackActorIds: [] },
    })),
  );
  film = placeFilm(home, "Harbour", {
    screenplay: script(
      "INT. HARBOUR OFFICE - NIGHT",
      "NORA stands at the door.",
      "NORA\nClose the door.",
      "TOMAS\nIt was never open.",
    ),
    characters: people.map(({ role }) => role),
    castActors: people.map(({ actor }) => actor),
    castAssignments: people.map(({ assignment }) => assignment),
  } as object);
  const { IS_REHEARSAL, ...keys } = services.settings;
  const settings = Object.entries(keys).map(([name, value]) => `${name}=${value}`);
  fs.writeFileSync(path.join(home, ".env"), settings.join("\n"));
  studio = await startStudio({ home });
  await studio.signIn();
});
afterAll(() => studio?.kill());

test("with the keys in .env a scene of two speeches is filmed, spoken by its cast, and scored", async () => {
  const takes = (): TakeRecord[] => {
    const file = path.join(film, "takes/takes.json");
    return fs.existsSync(file) ? JSON.parse(fs.readFileSync(file, "utf8")) : [];
  };
  expect(studio.log()).not.toContain("[sandbox]");
  await studio.enter("DIRECT");
  await studio.press("ACTION");
  await studio.press("🎬 Render");
  await expect.poll(takes).toHaveLength(1);
  const { filePath, warnings } = takes()[0]!.metadata as { filePath: string; warnings?: string[] };
  expect([warnings ?? [], await hasAudioStream(filePath)]).toEqual([[], true]);
  expect(await getVideoDuration(filePath)).toBeGreaterThan(4);
  const spoken = await services.requests("voice/v1/text-to-speech");
  expect(spoken.map(({ body }) => (body as { text: string }).text)).toEqual([
    "Close the door.",
    "It was never open.",
  ]);

  await studio.press("Done");
  await studio.enter("COMPOSE");
  await studio.press("COMPOSE");
  const music = path.join(path.dirname(film), "Harbour/Music");
  await expect.poll(() => fs.existsSync(music) && fs.readdirSync(music)).toHaveLength(1);
});
