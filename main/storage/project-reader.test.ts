import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, test } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { readProjectData } from "./project-reader.ts";

let studio: TestStudio;
let film: string;
let media: string;

beforeEach(() => {
  studio = createTestStudio();
  film = path.join(studio.folders.films, "Film.qvtr");
  media = path.join(studio.folders.films, "Film");
  write(film, "project.json", { name: "Film" });
});

function write(folder: string, file: string, content: unknown = ""): string {
  const target = path.join(folder, file);
  fs.mkdirSync(path.dirname(target), { recursive: true });
  fs.writeFileSync(target, typeof content === "string" ? content : JSON.stringify(content));
  return target;
}

const read = () => readProjectData(studio.folders, film);
const anchored = { "scene-1": { anchorFrames: [{ id: "1", imagePath: "/1.png", storyboards: [] }] } };

test("a new film reads as an empty one, a damaged document ends the read", () => {
  write(film, "director/key-scene.json", null);
  expect(read()).toEqual({
    projectPath: film,
    projectName: "Film",
    settings: {},
    screenplay: null,
    keyScene: null,
    lookbookFrames: {},
    sceneContinuity: {},
    cut: null,
    worldBuilder: null,
    ...Object.fromEntries(
      ["characters", "actors", "castActors", "castAssignments", "castAuditions"]
        .concat("locations", "takes", "scenes", "shots")
        .map((list) => [list, []]),
    ),
  });
  write(film, "takes/takes.json", '[{"id":');
  expect(read).toThrow("takes.json cannot be read: ");
  write(film, "takes/takes.json", { takes: [] });
  expect(read).toThrow("takes.json cannot be read: ");
});

test("opening frames that no record names are found again, whatever their name", () => {
  const first = write(film, "scene-anchors/scene-2/anchor_1767225600000.png");
  const odd = write(film, "scene-anchors/scene-2/anchor_x.png");
  write(film, "scene-anchors/scene-2/notes.txt");
  write(film, "scene-anchors/stray.png");

  const { sceneContinuity } = read();
  expect(Object.keys(sceneContinuity)).toEqual(["scene-2"]);
  const frame = { storyboards: [], activeStoryboardIndex: 0 };
  expect(sceneContinuity["scene-2"]).toEqual({
    locked: false,
    lockedAt: null,
    locationDescription: "",
    locationImagePath: null,
    characters: {},
    activeAnchorFrameId: "x",
    anchorFrames: [
      { ...frame, id: "1767225600000", imagePath: first, generatedAt: "2026-01-01T00:00:00.000Z" },
      { ...frame, id: "x", imagePath: odd, generatedAt: expect.stringMatching(/^\d{4}-/) },
    ],
  });

  write(film, "director/scene-continuity.json", sceneContinuity);
  expect(read().sceneContinuity).toEqual(sceneContinuity);
});

test("a lost storyboard comes back from the newest run, in the order of its frames", () => {
  write(film, "director/scene-continuity.json", anchored);
  write(film, "production/storyboards/scene-1/frame-0.jpg");
  write(film, "production/storyboards/scene-1/plan-cache.json", {
    chunks: [{ shots: [{ description: "Fog" }] }, { shots: [] }],
  });
  write(media, "Storyboards/scene-1/900/frame-0.jpg");
  for (const frame of [10, 2, 1]) write(media, `Storyboards/scene-1/1000/frame-${frame}.jpg`);
  fs.mkdirSync(path.join(media, "Storyboards/scene-1/2000"));

  const anchors = read().sceneContinuity["scene-1"]?.anchorFrames;
  const board = anchors?.[0]?.storyboards[0];
  expect(board).toMatchObject({ chunkCount: 3, planCached: true, notes: "", skipForPipeline: false });
  expect(board?.frames).toEqual(
    [1, 2, 10].map((frame, index) => ({
      index,
      imagePath: path.join(media, `Storyboards/scene-1/1000/frame-${frame}.jpg`),
      description: ["Fog", "Frame 2", "Frame 3"][index],
      scriptBeat: ["Fog", "Beat 2", "Beat 3"][index],
      skipForPipeline: false,
      notes: "",
    })),
  );
});

test("a storyboard that is there stays as the film-maker left it", () => {
  const kept = { frames: [{ index: 0, imagePath: "/kept.jpg" }], chunkCount: 1 };
  const continuity = { "scene-1": { anchorFrames: [{ id: "1", imagePath: "/1.png", storyboards: [kept] }] } };
  write(film, "director/scene-continuity.json", continuity);
  write(media, "Storyboards/scene-1/1000/frame-0.jpg");
  expect(read().sceneContinuity).toEqual(continuity);
});

test("audition tapes that no record names are found again", () => {
  const video = write(media, "Auditions/scene-3/audition_1767225600000.mp4");
  write(media, "Auditions/scene--2/audition_1767225600000.mp4");
  expect(read().castAuditions).toEqual([
    {
      id: "audition-1767225600000",
      sceneNumber: 3,
      roleAssignments: [],
      videoPath: video,
      duration: 5,
      prompt: "",
      createdAt: "2026-01-01T00:00:00.000Z",
    },
  ]);
  const recorded = { id: "audition-1", videoPath: video };
  write(film, "actors/cast-auditions.json", [recorded]);
  const late = write(media, "Auditions/scene-3/seg_1767225600001.mp4");
  expect(read().castAuditions).toMatchObject([recorded, { videoPath: late }]);
});

test("takes that an earlier copy has twice are there once, as they were judged or cut", () => {
  const take = (id: string, rating = "unrated", file = "a") => ({
    id,
    metadata: { filePath: `/${file}.mp4`, rating },
  });
  const cut = { sequences: [{ tracks: [{ clips: [{ sourceType: "take", sourceId: "b_disk" }] }] }] };
  const others = [take("b", "green", "b"), take("b_disk", "unrated", "b"), take("c_disk", "unrated", "c")];
  write(film, "takes/takes.json", [take("a", "red"), take("a_disk"), ...others]);
  write(film, "takes/cut.json", cut);
  expect(read().takes).toEqual([take("a", "red"), ...others]);
});
