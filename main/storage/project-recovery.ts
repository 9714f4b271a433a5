import fs from "node:fs";
import path from "node:path";
import type { AuditionRecord } from "../../common/cast.ts";
import {
  blankScene,
  type OpeningFrame,
  type SceneContinuity,
  type Storyboard,
  sceneNumberOf,
} from "../../common/continuity.ts";
import { entriesOf } from "./folder-entries.ts";
import { readJsonSafe } from "./json-file.ts";

/** Adds the opening frames that the director pipeline saved but no record names. */
export function recoverOpeningFrames(projectPath: string, continuity: SceneContinuity): void {
  for (const { name: key, folder } of foldersIn(path.join(projectPath, "scene-anchors"))) {
    const record = continuity[key] ?? blankScene;
    const known = record.anchorFrames ?? [];
    const removed = record.removedFramePaths ?? [];
    const found = filesIn(folder, /^anchor_(.*)\.png$/)
      .filter(({ file }) => !removed.includes(file) && !known.some((frame) => frame.imagePath === file))
      .map(
        ({ file, match: id }): OpeningFrame => ({
          id,
          imagePath: file,
          generatedAt: timeOf(id, file),
          storyboards: [],
          activeStoryboardIndex: 0,
        }),
      );
    const last = found.at(-1);
    if (!last) continue;
    continuity[key] = {
      ...record,
      anchorFrames: [...known, ...found],
      activeAnchorFrameId: record.activeAnchorFrameId || last.id,
    };
    console.log(`[recovery] Injected ${found.length} anchor frame(s) for ${key}`);
  }
}

/** Gives a scene its storyboard back when the record of it was lost: the newest run's pictures, else those that
 *  lie loose in the film's folder. A storyboard that is there stays as the film-maker left it. */
export function recoverStoryboards(
  projectPath: string,
  mediaRoot: string,
  continuity: SceneContinuity,
): void {
  for (const [key, record] of Object.entries(continuity)) {
    const anchors = record?.anchorFrames ?? [];
    const target = anchors.find((frame) => frame.id === record.activeAnchorFrameId) ?? anchors.at(-1);
    if (!target || target.storyboards?.some((board) => board.frames?.length || board.chunkCount > 0))
      continue;

    const loose = path.join(projectPath, "production", "storyboards", key);
    const runs = foldersIn(path.join(mediaRoot, "Storyboards", key))
      .sort((a, b) => Number(b.name) - Number(a.name))
      .map((run) => run.folder);
    const source = [...runs, loose].find((folder) => framesIn(folder).length);
    if (!source) continue;

    const images = framesIn(source);
    const storyboards = target.storyboards ?? [];
    const recovered = storyboardOf(
      images,
      planIn([source, loose]),
      storyboards[target.activeStoryboardIndex ?? 0],
    );
    const repaired = {
      ...target,
      storyboards: [recovered, ...storyboards.slice(1)],
      activeStoryboardIndex: 0,
    };
    continuity[key] = {
      ...record,
      anchorFrames: anchors.map((frame) => (frame === target ? repaired : frame)),
    };
    console.log(`[recovery] Injected ${images.length} storyboard frame(s) for ${key}`);
  }
}

/** Audition tapes among the film's media that no record names, because the window was gone when they came. */
export function recoveredAuditions(
  mediaRoot: string,
  known: Pick<AuditionRecord, "videoPath">[],
): AuditionRecord[] {
  const recorded = new Set(known.map(({ videoPath }) => videoPath));
  const auditions = foldersIn(path.join(mediaRoot, "Auditions")).flatMap(({ name, folder }) => {
    const sceneNumber = sceneNumberOf(name);
    if (sceneNumber === null || sceneNumber < 0) return [];
    const tapes = filesIn(folder, /^(?:audition|seg)_(\d+)\.mp4$/).filter(({ file }) => !recorded.has(file));
    return tapes.map(
      ({ file, match: time }): AuditionRecord => ({
        id: `audition-${time}`,
        sceneNumber,
        roleAssignments: [],
        videoPath: file,
        duration: 5,
        prompt: "",
        createdAt: timeOf(time, file),
      }),
    );
  });
  if (auditions.length) {
    console.log(`[recovery] Reconstructed ${auditions.length} auditions from disk scan`);
  }
  return auditions;
}

/** As much of a cached plan as a storyboard's texts need. */
interface StoredPlan {
  chunks?: { shots?: { description?: string }[] }[];
}

function storyboardOf(images: string[], plan: StoredPlan["chunks"], lost?: Storyboard): Storyboard {
  return {
    frames: images.map((imagePath, index) => {
      const description = plan?.[index]?.shots?.[0]?.description;
      return {
        index,
        imagePath,
        description: description || `Frame ${index + 1}`,
        scriptBeat: description || `Beat ${index + 1}`,
        skipForPipeline: false,
        notes: "",
      };
    }),
    chunkCount: images.length,
    planCached: Boolean(plan?.length),
    generatedAt: lost?.generatedAt ?? new Date().toISOString(),
    notes: lost?.notes ?? "",
    skipForPipeline: lost?.skipForPipeline ?? false,
  };
}

function framesIn(folder: string): string[] {
  return filesIn(folder, /^frame-(\d+)\.jpg$/)
    .sort((a, b) => Number(a.match) - Number(b.match))
    .map(({ file }) => file);
}

function planIn(folders: string[]): StoredPlan["chunks"] {
  for (const folder of folders) {
    const plan = readJsonSafe<StoredPlan | null>(path.join(folder, "plan-cache.json"), null);
    if (plan) return plan.chunks;
  }
  return undefined;
}

function foldersIn(parent: string): { name: string; folder: string }[] {
  return entriesOf(parent)
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => ({ name, folder: path.join(parent, name) }));
}

/** Files by name, each with what the pattern's group caught. */
function filesIn(folder: string, pattern: RegExp): { file: string; match: string }[] {
  const names = entriesOf(folder).map(({ name }) => name);
  return names.sort().flatMap((name) => {
    const match = pattern.exec(name)?.[1];
    return match === undefined ? [] : [{ file: path.join(folder, name), match }];
  });
}

/** When a file was made: its name says so, else the file itself. */
function timeOf(ms: string, file: string): string {
  const named = new Date(ms ? Number(ms) : Number.NaN);
  return (Number.isNaN(named.getTime()) ? fs.statSync(file).mtime : named).toISOString();
}
