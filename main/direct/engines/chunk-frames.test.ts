import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import type { SceneContinuityRecord } from "../../../common/continuity.ts";
import type { DirectorRequest } from "../../../common/direct/request.ts";
import { notedRun } from "../../../test/director-run.ts";
import { createTestStudio } from "../../../test/fake-desktop.ts";
import { framesOfChunks } from "./chunk-frames.ts";

test("further chunks start from the earlier take that was chosen, else from the storyboard", () => {
  const studio = createTestStudio();
  const film = path.join(studio.folders.films, "Harbour.qvtr");
  studio.project.path = film;
  const picture = (name: string) => {
    const file = path.join(film, name);
    fs.mkdirSync(path.dirname(file), { recursive: true });
    fs.writeFileSync(file, "");
    return file;
  };
  const frames = (chunks: number, packet: SceneContinuityRecord, more: DirectorRequest = {}) => {
    const request = { sceneNumber: 4, sceneContinuityPacket: packet, ...more };
    const run = notedRun(studio, path.join(film, "takes"), request);
    return framesOfChunks(run, chunks).map((file) => path.basename(file));
  };

  const framePaths = ["a", "b", "c", "d", "e"].map((name) => picture(`${name}.jpg`));
  const referenceTake = { takeId: "1", takeNumber: 1, takePath: "", framePaths, setAt: "" };
  expect(frames(3, { referenceTake })).toEqual(["", "c.jpg", "e.jpg"]);
  expect(frames(2, { referenceTake, skipStoryboard: true })).toEqual(["", "e.jpg"]);

  picture("production/storyboards/scene-4/frame-1.jpg");
  expect(frames(2, {})).toEqual(["", "frame-1.jpg"]);
  const storyboard = {
    ...{ chunkCount: 1, planCached: true, generatedAt: "", notes: "", skipForPipeline: false },
    frames: [0, 1].map((index) => ({
      index,
      imagePath: framePaths[index]!,
      scriptBeat: "",
      description: "",
    })),
  };
  const anchor = {
    id: "1",
    imagePath: "",
    generatedAt: "",
    storyboards: [storyboard],
    activeStoryboardIndex: 0,
  };
  expect(frames(3, { anchorFrames: [anchor] })).toEqual(["", "b.jpg", ""]);
  expect(frames(2, { anchorFrames: [anchor], skipStoryboard: true })).toEqual(["", ""]);
  const single = {
    coverageTake: "single-actor1",
    coverageActorNames: { actor1: "Ann", actor2: "Bob" },
  } as const;
  expect(frames(2, { anchorFrames: [anchor] }, single)).toEqual(["", ""]);
});
