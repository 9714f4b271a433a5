/*
 * Measures how long `callSheet` takes for one scene when 150 scenes share its location. It saves a
 * film in a test studio and puts reference pictures, headshots and screen tests with their notes
 * on disk. Then it calls `callSheet` twenty times with 8 actors and twenty times with 60. Only
 * these calls are timed, and the studio is removed at the end.
 */
import path from "node:path";
import sharp from "sharp";
import type { DirectorRequest } from "../../common/direct/request.ts";
import { callSheet } from "../../main/direct/call-sheet.ts";
import { type PlateNote, type ScreenTestNote, writeNote } from "../../main/stills/picture-notes.ts";
import { projectHandlers } from "../../main/storage/project-handlers.ts";
import type { Benchmark } from "../bench.ts";
import { castMember } from "../director-run.ts";
import { createTestStudio } from "../fake-desktop.ts";
import { featureFilm } from "../feature-film.ts";
import { smallPicture } from "../small-picture.ts";

/** The card asks for it after every change: it should stay under 30 ms. */
export const callSheetOfScene: Benchmark = {
  name: "The call sheet of a scene with 8 roles and with 60, where 150 scenes play at one place",
  async run() {
    const studio = createTestStudio();
    const { "project:saveAs": saveAs } = projectHandlers(studio);
    const folder = `${studio.folders.home}/Film.qvtr`;
    const media = path.join(studio.folders.films, "Film");
    const film = featureFilm({ media, scenes: 150 });
    studio.desktop.answers.push(folder);
    await saveAs(film);

    const scene = film.scenes![60]!;
    const location = { description: "", scenes: film.scenes!.map(({ number }) => number) };
    // Five consecutive numbers keep the file names apart. They make 150 × 5 = 750 reference
    // pictures and 60 × 5 = 300 screen tests.
    const takes = Array.from({ length: 5 }, (_, i) => 1767225600000 + i);
    const place = (number: number, time: number) =>
      `${media}/Locations/scene-${number}/reference-${time}.jpg`;
    for (const number of location.scenes)
      for (const time of takes) {
        const note: PlateNote = { sceneHeading: `${scene.heading} ${time}`, look: {} };
        writeNote(await smallPicture(place(number, time)), note);
      }
    // As large as photos are.
    const { data } = await sharp({
      create: { width: 2400, height: 3000, channels: 3, background: "#888", noise: { type: "gaussian" } },
    })
      .jpeg()
      .toBuffer({ resolveWithObject: true });
    const actors = await Promise.all(
      Array.from({ length: 60 }, async (_, i) => {
        const [name, headshotPath] = [`ROLE ${i}`, `${studio.folders.home}/face-${i}.jpg`];
        await sharp(data).toFile(headshotPath);
        for (const time of takes) {
          // The file name carries `role-3` where the note written beside it carries `ROLE 3`, and
          // the scene is the one the request asks for.
          const test = `${media}/ScreenTests/scene-${scene.number}/role-${i}__cinematic__loc-none__${time}.jpg`;
          const note: ScreenTestNote = { actorName: name, wardrobe: "Coat", face: String(time) };
          writeNote(await smallPicture(test), note);
        }
        return castMember(name, { characterId: name, headshotPath });
      }),
    );
    const request: DirectorRequest = {
      ...{ sceneNumber: scene.number, sceneHeading: scene.heading, sceneText: "They talk." },
      ...{
        sceneLocation: location,
        styleContext: { directingStyle: "Cinematic" },
        videoModel: "kling-o3-pro",
      },
    };
    // Both sizes take their actors from the front of the same list, so the 8 have already been
    // through twenty calls when the 60 begin. The first time is reported beside the best one,
    // because later calls may profit from earlier ones.
    const answers = [8, 60].map((roles) => {
      const times = Array.from({ length: 20 }, () => {
        const begin = performance.now();
        // The call is synchronous. If it came to answer a promise, this would measure only the
        // time until the promise is handed back.
        callSheet(studio, folder, { ...request, actors: actors.slice(0, roles) });
        return performance.now() - begin;
      });
      return `${Math.min(...times).toFixed(0)} ms, and ${times[0]!.toFixed(0)} ms the first time`;
    });
    studio.remove();
    return answers.join("; ");
  },
};
