import fs from "node:fs";
import path from "node:path";
import { wholeSceneNumber } from "../../common/path-segments.ts";
import type { Failure } from "../../common/result.ts";
import { handlers, inOpenFilm, type PageRequest } from "../handlers.ts";
import { entriesOf } from "../storage/folder-entries.ts";
import { type SceneFolders, sceneFolders, unique } from "../storage/pictures/picture-files.ts";
import { type Studio, whileAwake } from "../studio.ts";
import { generateBodyShot } from "./body-shot.ts";
import { composeOpeningFrame } from "./compose-opening-frame.ts";
import { generateLocationPlate } from "./location-plate.ts";
import { lockScene } from "./lock-scene.ts";
import { regenerateFrame } from "./regenerate-frame.ts";
import { generateScreenTestImage } from "./screen-test.ts";

/** Pictures that a scene is filmed from, painted for the window. */
export function scenePictureHandlers(studio: Studio) {
  return handlers({
    "production:screen-test": (order, request) =>
      painting(studio, request, "production:screen-test", (film) =>
        generateScreenTestImage(studio, film, {
          ...order,
          actorName: order.actorName || "actor",
          sceneNumber: wholeSceneNumber(order.sceneNumber ?? 0),
        }),
      ),
    "production:generate-location": (order, request) =>
      painting(studio, request, "production:generate-location", (film) =>
        generateLocationPlate(studio, film, {
          ...order,
          sceneNumber: wholeSceneNumber(order.sceneNumber ?? 0),
        }),
      ),
    "production:list-location-renders"({ sceneNumber }) {
      const places = picturesOf(studio, sceneNumber, /^reference.*\.jpg$/, ({ media, inFilm }) => [
        media("Locations"),
        inFilm("production", "locations"),
      ]);
      const ages = new Map(places.map((file) => [file, ageOf(file)]));
      return places.sort((one, other) => ages.get(other)! - ages.get(one)!);
    },
    "production:list-keyframes": ({ sceneNumber }) =>
      picturesOf(studio, sceneNumber, /(?<!\.raw)\.jpg$/, ({ media, inFilm }) => [
        media("OpeningFrames"),
        inFilm("production", "keyframes"),
      ]).sort((one, other) => (path.basename(one) < path.basename(other) ? 1 : -1)),

    "continuity:generate-body-shot": (order, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => ({
          success: true,
          bodyShot: await generateBodyShot(studio, film, order),
        }),
        "[continuity] Body shot generation failed:",
      ),
    "continuity:lock-scene": (order, request) =>
      inOpenFilm(
        studio,
        request,
        (film) => {
          lockScene(studio, film, order);
          return { success: true };
        },
        "[continuity] Lock failed:",
      ),

    "opening-frame:compose": (order, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => ({
          success: true,
          path: await composeOpeningFrame(studio, film, Object(order)),
        }),
        "[opening-frame:compose] Error:",
      ),
    "scene:regenerate-storyboard-frame": (order, request) =>
      inOpenFilm(
        studio,
        request,
        (film) =>
          whileAwake(studio, "system", async () => ({
            success: true,
            path: await regenerateFrame(studio, film, order),
            frameIndex: order.frameIndex,
          })),
        "[storyboard/regen] Error:",
      ),
  });
}

/** The window takes an empty path for no picture. */
async function painting(
  studio: Studio,
  request: PageRequest,
  channel: string,
  paint: (film: string) => Promise<string>,
): Promise<{ success: true; imagePath: string } | (Failure & { imagePath: "" })> {
  const answer = await inOpenFilm(
    studio,
    request,
    async (film) => ({ success: true as const, imagePath: await paint(film) }),
    `[ipc] ${channel} error:`,
  );
  return answer.success ? answer : { ...answer, imagePath: "" };
}

/** Pictures of a scene of the open film by their name; none while no film is open. */
function picturesOf(
  studio: Studio,
  sceneNumber: number,
  name: RegExp,
  foldersOf: (scene: SceneFolders) => string[],
): string[] {
  const film = studio.project.path;
  if (!film || !Number.isSafeInteger(sceneNumber)) return [];
  const folders = foldersOf(sceneFolders(studio, film, sceneNumber));
  return unique(
    folders.flatMap((folder) =>
      entriesOf(folder)
        .filter((entry) => name.test(entry.name))
        .map((entry) => path.join(folder, entry.name)),
    ),
  );
}

function ageOf(file: string): number {
  return fs.statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
