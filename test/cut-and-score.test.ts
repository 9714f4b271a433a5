import { execFileSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { playedCut } from "../common/edit/played-cut.ts";
import type { TakeRecord } from "../common/takes.ts";
import { editHandlers } from "../main/edit/handlers.ts";
import { projectHandlers } from "../main/storage/project-handlers.ts";
import { takeHandlers } from "../main/storage/take-handlers.ts";
import { closeProject, newProject, openLastFilm, openRecentProject } from "../ui/film/film-commands.ts";
import { useComposeStore } from "../ui/stores/compose.ts";
import { useMediaBinStore } from "../ui/stores/media-bin.ts";
import { useProjectStore } from "../ui/stores/project.ts";
import { useTakesStore } from "../ui/stores/takes.ts";
import { fileOfClip } from "../ui/stores/timeline/clip-file.ts";
import { useTimelineStore } from "../ui/stores/timeline.ts";
import { createTestStudio, type TestStudio } from "./fake-desktop.ts";
import { openFakeWindow } from "./fake-window.ts";

const ffmpeg = (...args: string[]) => execFileSync("ffmpeg", ["-v", "error", ...args]);
const timeline = useTimelineStore.getState;

let studio: TestStudio;
beforeEach(() => {
  studio = createTestStudio();
  const window = openFakeWindow();
  const handlers = { ...projectHandlers(studio), ...takeHandlers(studio), ...editHandlers(studio) };
  for (const [channel, handle] of Object.entries(handlers)) {
    window.answers[channel] = (argument: never, about: object) => handle(argument, studio.page(about));
  }
  window.answers["project:getCurrentInfo"] = () => ({ projectPath: studio.project.path });
});
afterEach(() => vi.unstubAllGlobals());

/** Two seconds in one grey, with a tone as loud as the grey is light. */
function shoot(grey: number): string {
  const filePath = path.join(studio.folders.home, `take ${grey}.mp4`);
  const picture = `color=0x${Math.round(grey * 25)
    .toString(16)
    .repeat(3)}:s=64x36:r=24`;
  const sources = [picture, `sine=f=400,volume=${(grey * 8) / 10}`].flatMap((it) => [
    "-f",
    "lavfi",
    "-t",
    "2",
    "-i",
    it,
  ]);
  ffmpeg(...sources, "-pix_fmt", "yuv420p", filePath);
  const metadata = { filePath, duration: 2, rating: "unrated" } as TakeRecord["metadata"];
  return useTakesStore.getState().addTake({ sceneNumber: 1, segmentNumber: 1, takeNumber: grey, metadata });
}

/** What is seen and heard in each quarter of a second, in tenths of white and of the loudest. */
function watch(film: string): { seen: number[]; heard: number[] } {
  const frames = [...ffmpeg("-i", film, "-vf", "scale=1:1,format=gray", "-f", "rawvideo", "-")];
  const bytes = ffmpeg("-i", film, "-af", "pan=mono|c0=FL", "-f", "f32le", "-ar", "48000", "-");
  const samples = new Float32Array(new Uint8Array(bytes).buffer);
  const quarters = Array.from({ length: frames.length / 6 }, (_, quarter) => quarter);
  return {
    seen: quarters.map((quarter) => Math.max(0, Math.round((frames[quarter * 6 + 3]! - 16) / 21.9))),
    heard: quarters.map((quarter) => {
      const part = samples.subarray(quarter * 12_000 + 4000, quarter * 12_000 + 8000);
      return Math.round(10 * part.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0));
    }),
  };
}

test("a scene is cut and scored, found again the next day, and taken home as it was seen and heard", async () => {
  const place = path.join(studio.folders.films, "Harbour.qvtr");
  studio.desktop.answers.push(place);
  await openLastFilm();
  await newProject("Harbour");

  const [wide, close] = [shoot(2), shoot(6)];
  const insert = (take: string, at: number, inPoint: number, outPoint: number) => {
    useMediaBinStore.getState().setSelectedSourceClip(take);
    useMediaBinStore.setState({ inPoint, outPoint });
    timeline().setPlayheadPosition(at);
    timeline().insertClipAtPlayhead();
  };
  insert(wide, 0, 0, 2);
  // Into the middle of the first: it goes on afterwards.
  insert(close, 1, 0.5, 1);
  // A cutaway without its sound.
  const cutaway = timeline().addClipToTrack("v2", {
    ...{ sourceType: "take", sourceId: close, name: "Cutaway", isDisabled: false },
    ...{ timelineIn: 2, timelineOut: 2.25, sourceIn: 0, sourceOut: 0.25 },
  });
  const sound = timeline().getActiveSequence()!.tracks[4]!.clips.at(-1)!;
  expect(sound.linkedVideoClipId).toBe(cutaway);
  timeline().removeClip(sound.id);

  const score = path.join(studio.folders.home, "score.mp3");
  ffmpeg("-f", "lavfi", "-t", "9", "-i", "sine=f=1000,volume=2.4", score);
  const createdAt = new Date("2026-03-14T15:09:26.535Z");
  useComposeStore.getState().addMusicTake({ id: "score", audioPath: score, createdAt } as never);
  timeline().addClipToTrack("a2", {
    ...{ sourceType: "audio", sourceId: score, name: "Score", isDisabled: false, fadeOut: 1 },
    ...{ timelineIn: 2, timelineOut: 4, sourceIn: 3, sourceOut: 5 },
  });
  const before = timeline().sequences;
  await closeProject();
  expect(
    timeline()
      .getActiveSequence()
      ?.tracks.flatMap(({ clips }) => clips),
  ).toEqual([]);

  await openRecentProject(place);
  expect(useProjectStore.getState().currentProject?.name).toBe("Harbour");
  expect(timeline().sequences).toEqual(JSON.parse(JSON.stringify(before)));
  expect(useComposeStore.getState().musicTakes).toMatchObject([{ id: "score", createdAt }]);

  const cut = playedCut(timeline().getActiveSequence()!, fileOfClip);
  const outputPath = path.join(studio.folders.home, "Harbour.mp4");
  const answer = await window.studioBridge!.sequenceExport({ ...cut, outputPath, quality: "high" });
  expect(answer).toEqual({ success: true, outputPath });
  expect(watch(outputPath)).toEqual({
    seen: [2, 2, 2, 2, 6, 6, 2, 2, 6, 2, 0, 0, 0, 0, 0, 0],
    heard: [2, 2, 2, 2, 6, 6, 2, 2, 5, 5, 3, 3, 3, 2, 1, 0],
  });
  expect(fs.existsSync(score)).toBe(true);
});
