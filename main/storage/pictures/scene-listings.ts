import fs from "node:fs";
import path from "node:path";
import { sceneNumberOf } from "../../../common/continuity.ts";
import { isSameName } from "../../../common/screenplay/names.ts";
import { screenTestSlug } from "../../../common/slugs.ts";
import type { Studio } from "../../studio.ts";
import { entriesOf } from "../folder-entries.ts";
import { readJsonSafe } from "../json-file.ts";
import { projectMediaRoot } from "../media-folder.ts";
import { keptCopyOf } from "./kept-frames.ts";
import { sceneFolders, unique } from "./picture-files.ts";

/** The opening frames of a scene, newest first. Those of which it has a copy come with its record. */
export function openingFrames(studio: Studio, film: string, sceneNumber: number): string[] {
  const scene = sceneFolders(studio, film, sceneNumber);
  const folders = [
    scene.media("OpeningFrames"),
    scene.inFilm("production", "storyboards"),
    scene.media("Locations"),
  ];
  const frames = folders.flatMap((folder) =>
    entriesOf(folder)
      .filter(({ name }) => /^(audition_anchor_|opening-frame-).*\.(jpg|png)$/.test(name))
      .map(({ name }) => path.join(folder, name))
      .filter((frame) => !keptCopyOf(frame)),
  );
  const ages = new Map(frames.map((file) => [file, fs.statSync(file, { throwIfNoEntry: false })?.mtimeMs]));
  return [...ages.keys()].sort((a, b) => (ages.get(b) ?? Number.NaN) - (ages.get(a) ?? Number.NaN) || 0);
}

export function screenTests(studio: Studio, film: string, sceneNumber: number, actorName: string): string[] {
  const scene = sceneFolders(studio, film, sceneNumber);
  return unique(
    [scene.media("ScreenTests"), scene.inFilm("screen-tests")].flatMap((folder) =>
      screenTestsIn(folder, actorName),
    ),
  );
}

export function screenTestsByScene(
  studio: Studio,
  film: string,
  actorName: string,
): Record<string, string[]> {
  const byScene: Record<string, string[]> = {};
  const roots = [
    path.join(projectMediaRoot(studio.folders, film), "ScreenTests"),
    path.join(film, "screen-tests"),
  ];
  for (const root of roots) {
    for (const { name } of entriesOf(root)) {
      const scene = sceneNumberOf(name);
      // Pickup shots and imports are in no scene of the script.
      if (scene === null || scene < 0) continue;
      const tests = screenTestsIn(path.join(root, name), actorName);
      if (tests.length) byScene[scene] = [...(byScene[scene] ?? []), ...tests];
    }
  }
  return byScene;
}

function screenTestsIn(folder: string, wanted: string): string[] {
  // A name without Latin letters leaves no slug; what follows the slug then begins the file's name. Whose test it is
  // stands in the note beside it.
  const beginning = screenTestSlug(wanted) || "__";
  return entriesOf(folder)
    .map(({ name }) => name)
    .filter((name) => name.startsWith(beginning) && /\.(jpe?g|png)$/i.test(name))
    .sort()
    .map((name) => path.join(folder, name))
    .filter((test) => {
      const { actorName } = readJsonSafe<{ actorName?: string }>(test.replace(/\.\w+$/, ".json"), {});
      return !actorName || isSameName(actorName, wanted);
    });
}
