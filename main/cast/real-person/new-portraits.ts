import fs from "node:fs";
import path from "node:path";
import {
  headshotAmong,
  type NewPortraitsRequest,
  type Portraits,
  withPortraits,
} from "../../../common/cast/real-person.ts";
import { pathSegment } from "../../../common/path-segments.ts";
import { messageOf, type Result } from "../../../common/result.ts";
import type { PageRequest } from "../../handlers.ts";
import { changeActorLibrary } from "../../storage/actor-library.ts";
import type { Studio } from "../../studio.ts";
import { addPhotos, photosIn } from "./photos.ts";
import { takePortraits } from "./shoot.ts";

/** Takes a real person's pictures again, from the photos that were kept. */
export async function takeNewPortraits(
  studio: Studio,
  wanted: NewPortraitsRequest,
  request: PageRequest,
): Promise<Result<{ images: Portraits }>> {
  const { actorId, hollywoodDescription, synthesizedDescription, physicalDescription = "" } = wanted;
  const folder = path.join(studio.folders.actors, pathSegment(actorId));
  const references = path.join(folder, "references");
  if (!fs.existsSync(references)) {
    return { success: false, error: "Reference photos not found — cannot re-render." };
  }
  const { referencePhotosBase64: otherPhotos = [] } = wanted;
  if (otherPhotos.length > 0) {
    const former = photosIn(references);
    await addPhotos(references, otherPhotos);
    for (const photo of former) fs.rmSync(photo, { force: true });
  }
  const images = await takePortraits(studio, request, {
    folder,
    options: wanted.renderOptions,
    hollywoodDescription,
    body: physicalDescription,
    opening: "Re-rendering images...",
    tag: "[actor:rerender-images]",
  });
  try {
    changeActorLibrary(studio.folders, (actors) =>
      actors.map((actor) =>
        actor.id === actorId
          ? {
              ...actor,
              images: { ...actor.images, ...images },
              generatedImages: withPortraits(actor.generatedImages, images),
              headshotPath: headshotAmong(images) ?? actor.headshotPath,
              synthesizedDescription,
              hollywoodDescription,
              referencePhotoCount: photosIn(references).length,
            }
          : actor,
      ),
    );
  } catch (error) {
    console.warn("[actor:rerender-images] The library was left as it is:", messageOf(error));
  }
  request.push("actor:creation-progress", { phase: "complete", message: "Re-render complete!" });
  return { success: true, images };
}
