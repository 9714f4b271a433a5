import { useEffect, useState } from "react";
import type { ReferenceImage } from "../../../common/cast.ts";
import { missingFiles } from "../../kit/missing-files.ts";
import type { Actor } from "../../stores/cast.ts";
import { bringBackViews } from "../create/views.ts";

/** The faces that somebody had before, the oldest first, with the pictures of that time. Each version of their record tells
 *  what it replaced. */
export function formerFacesOf({ versions = [], generatedImages = [] }: Actor): FormerFace[] {
  let images = generatedImages;
  const faces = versions.toReversed().flatMap(({ snapshotData }) => {
    const before = new Map(snapshotData.map(({ field, oldValue }) => [field, oldValue]));
    const replaced = before.get("generatedImages");
    if (replaced !== undefined) images = picturesIn(replaced);
    const headshotPath = before.get("headshotPath");
    return headshotPath ? { headshotPath, images } : [];
  });
  return faces.reverse();
}

/** Records from earlier years only say that there were some. */
function picturesIn(text: string): ReferenceImage[] {
  return text.startsWith("[{") ? JSON.parse(text) : [];
}

interface FormerFace {
  headshotPath: string;
  images: ReferenceImage[];
}

/** Those that can be taken again, with their views: what is no longer on the disk can't. */
export function useFormerFaces(actor?: Actor): string[] {
  const [faces, setFaces] = useState<string[]>([]);
  useEffect(() => {
    const former = actor ? formerFacesOf(actor) : [];
    const files = former.flatMap(({ headshotPath, images }) => [
      headshotPath,
      ...images.map(({ path }) => path),
    ]);
    void missingFiles(files).then((missing) => {
      const present = former.filter(({ headshotPath }) => !missing.has(headshotPath));
      for (const { headshotPath, images } of present) {
        bringBackViews(
          headshotPath,
          images.filter(({ path }) => !missing.has(path)),
        );
      }
      setFaces(present.map(({ headshotPath }) => headshotPath));
    });
  }, [actor]);
  return faces;
}
