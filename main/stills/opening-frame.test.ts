import fs from "node:fs";
import path from "node:path";
import sharp from "sharp";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { TestStudio } from "../../test/fake-desktop.ts";
import { openFilmStudio } from "../../test/film-studio.ts";
import { startSandbox, type TestSandbox } from "../../test/sandbox.ts";
import { generateOpeningFrameImage } from "./opening-frame.ts";
import { charactersInFrame, openingFrameBrief } from "./opening-frame-brief.ts";
import { writeLookCache } from "./style-bible.ts";

let sandbox: TestSandbox;
let studio: TestStudio;
let film: string;
let plate: string;
let face: string;

beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());

const paint = (file: string, background: string) =>
  sharp({ create: { width: 64, height: 64, channels: 3, background } }).toFile(file);

beforeEach(async () => {
  for (const level of ["log", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  ({ studio, film } = await openFilmStudio(sandbox));
  plate = path.join(film, "plate.png");
  face = path.join(film, "face.png");
  await Promise.all([paint(plate, "#445566"), paint(face, "#c99a75")]);
});

test("a frame is painted once, and anew when face, place or look are others", async () => {
  const request = {
    sceneNumber: 1,
    locationPlatePath: plate,
    actors: [{ characterName: "NORA", headshotPath: face }],
    targetAspectRatio: "21:9",
  };
  const compose = () => generateOpeningFrameImage(studio, film, request);
  const orders = async () =>
    (await sandbox.requests("queue.fal.run")).filter(({ method }) => method === "POST");
  const before = (await orders()).length;
  const frames = [await compose()];
  expect(await compose()).toBe(frames[0]);
  expect(await orders()).toHaveLength(before + 1);
  expect((await orders()).at(-1)?.body).toMatchObject({ image_size: { width: 1792, height: 1008 } });

  await paint(face, "#5f3b28");
  frames.push(await compose());
  await paint(plate, "#ffffff");
  frames.push(await compose());
  writeLookCache(film, { expanded_description: "Ink on paper" });
  frames.push(await compose());
  expect(new Set(frames).size).toBe(4);

  fs.rmSync(plate);
  await expect(compose()).rejects.toThrow(`[opening-frame] location plate not found: ${plate}`);
});

test("people with a picture go by its number, in any alphabet, and all others by their description", () => {
  const characters = charactersInFrame([
    { characterName: "Al", headshotPath: face, openingAction: "waits" },
    { characterName: "Eve", physicalDescription: " a tall woman ", wardrobeDescription: "a coat" },
    { characterName: "АННА (МАТЬ)", headshotPath: face },
    { characterName: "Al Green", headshotPath: face },
  ]);
  expect(characters.lines.split("\n").slice(0, 3)).toEqual([
    "- the character in Image 2: waits; wearing scene-appropriate clothing",
    "- Eve (a tall woman): present in the scene; wearing a coat",
    "- the character in Image 3: present in the scene; wearing scene-appropriate clothing",
  ]);
  expect(characters.withoutNames("AL, Al Green and Анна (мать) in natural light; Eve's coat")).toBe(
    "the character in Image 2, the character in Image 4 and the character in Image 3 in natural light; Eve's coat",
  );
});

test("a scripted shot dictates the group's frame, and is a note to the director of any other", () => {
  const request = { sceneNumber: 1, locationPlatePath: plate, actors: [{ characterName: "NORA" }] };
  const characters = charactersInFrame(request.actors);
  const brief = (more: object) => openingFrameBrief({ ...request, ...more }, "Noir", characters);
  const group = { anchorFraming: "group-medium-wide" };
  expect(brief(group)).toContain("medium-wide group shot");
  expect(brief({ ...group, firstShotText: "Her hands" })).toMatch(/dictates the framing.*"Her hands"/);
  expect(brief({ ...group, firstShotText: "Her hands" })).not.toContain("medium-wide group shot");
  const inputs = brief({ firstShotText: "Her hands" }).split("INPUTS:\n")[1]!;
  expect(JSON.parse(inputs)).toMatchObject({
    character_mapping: "(see the Face Reference images)",
    directors_note: "Her hands",
  });
  expect(brief({ variationSeed: "17" })).toMatch(/17: regenerate a distinct take/);
});
