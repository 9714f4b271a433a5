import path from "node:path";
import { sceneKey } from "../../../common/continuity.ts";
import { uniqueTime } from "../../../common/identifiers.ts";
import { wholeSceneNumber } from "../../../common/path-segments.ts";
import { answering, handlers, inOpenFilm } from "../../handlers.ts";
import { isOnDisk, keepWhole } from "../../media/media-files.ts";
import type { Studio } from "../../studio.ts";
import { projectMediaFolder } from "../media-folder.ts";
import { cropPicture, placeForCrop } from "./crop.ts";
import { keepPhoto, pickPhotos, uploadToGallery } from "./pick-pictures.ts";
import { lookFrames, takeFrames } from "./reference-frames.ts";
import { isPinned, pinPicture, sceneBin } from "./scene-bin.ts";
import { openingFrames, screenTests, screenTestsByScene } from "./scene-listings.ts";

/** The pictures of scenes: listed, picked, pinned, cropped and taken from videos. */
export function pictureHandlers(studio: Studio) {
  return handlers({
    "scene:list-opening-frames": ({ sceneNumber }) => {
      const film = studio.project.path;
      return { paths: film ? openingFrames(studio, film, wholeSceneNumber(sceneNumber)) : [] };
    },
    "scene:list-screen-tests": ({ sceneNumber, actorName }) => {
      const film = studio.project.path;
      if (!film || !actorName) return { paths: [] };
      return { paths: screenTests(studio, film, wholeSceneNumber(sceneNumber), actorName) };
    },
    "scene:list-all-screen-tests": ({ actorName }) => {
      const film = studio.project.path;
      return { byScene: film && actorName ? screenTestsByScene(studio, film, actorName) : {} };
    },
    "scene:capture-video-frame": ({ sceneNumber, imageData }, request) =>
      inOpenFilm(studio, request, async () => {
        const picture = Buffer.from(imageData, "base64");
        if (!picture.length) throw new Error("The captured frame is empty");
        const folder = projectMediaFolder(studio, "Captures", sceneKey(wholeSceneNumber(sceneNumber)));
        const capture = path.join(folder, `capture-${uniqueTime(studio.clock.now())}.jpg`);
        await keepWhole(capture, picture);
        return { success: true, path: capture };
      }),
    "gallery:upload-image": ({ kind, sceneNumber }, request) =>
      inOpenFilm(
        studio,
        request,
        (film) => {
          if (!studio.desktop.windows().length) return { success: false, error: "No window" };
          return uploadToGallery(studio, film, kind, wholeSceneNumber(sceneNumber));
        },
        "[gallery-upload] Error:",
      ),

    "video:extract-reference-frames": ({ videoPath, sceneNumber, ...where }) => {
      if (!isOnDisk(videoPath)) return { success: false, error: "Video not found" };
      return answering("[ref-frames] Extraction failed:", async () => {
        const frames = await lookFrames(studio, videoPath, wholeSceneNumber(sceneNumber), where);
        console.log(`[ref-frames] Extracted 3 frames for scene ${sceneNumber}`);
        return { success: true, ...frames };
      });
    },
    "take:extract-reference-frames": ({ takePath, takeId, sceneNumber }, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => {
          if (!isOnDisk(takePath)) return { success: false, error: "Take file not found" };
          const framePaths = await takeFrames(film, takePath, takeId, wholeSceneNumber(sceneNumber));
          console.log(`[ref-take] Extracted 3 frames from take ${takeId} (scene ${sceneNumber})`);
          return { success: true, framePaths };
        },
        "[ref-take] Extraction failed:",
      ),

    "image:pick-file": () =>
      answering(null, async () => {
        const picked = await pickPhotos(studio);
        return picked.success ? { success: true, filePath: picked.filePaths[0]! } : picked;
      }),
    "image:pick-files": () => answering(null, () => pickPhotos(studio, { several: true })),
    "image:save-to-project": ({ srcPath }) =>
      answering(null, async () => ({ success: true, filePath: await keepPhoto(studio, srcPath) })),
    "image:save-crop": ({ sourcePath, keepsOriginal, ...crop }) =>
      answering("[image:save-crop]", async () => {
        const film = studio.project.path;
        const isKept = keepsOriginal || (film !== null && isPinned(studio, film, sourcePath));
        const target = isKept ? placeForCrop(studio, sourcePath) : sourcePath;
        await cropPicture(sourcePath, crop, target);
        return { success: true, path: target };
      }),

    "bin:save-scene-image": (picture, request) =>
      inOpenFilm(studio, request, (film) => {
        if (!isOnDisk(picture.srcPath))
          return { success: false, error: "Source not found", kind: "missing file" } as const;
        pinPicture(studio, film, picture);
        return { success: true, pinned: true, path: picture.srcPath };
      }),
    "bin:list-scene-images": ({ sceneNumber }) => {
      const film = studio.project.path;
      if (!film) return { keyframes: [], storyboards: [], actors: [], renders: [] };
      return sceneBin(studio, film, sceneNumber === null ? null : wholeSceneNumber(sceneNumber));
    },
  });
}
