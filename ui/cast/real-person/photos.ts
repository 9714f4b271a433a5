import type { ReferencePhoto } from "../../../common/cast/real-person.ts";
import { failure, type Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { isPicture, pathsOfDroppedFiles } from "../../kit/dropped-files.ts";
import { localUrl } from "../../kit/local-url.ts";
import type { Creation } from "../create/creation.ts";
import { photoSlots } from "./person-state.ts";

export function pickPhotoForSlot(creation: Creation, slot: number): Promise<void> {
  return fillSlot(creation, slot, () => bridge()!.imagePickFile());
}

export function removePhoto({ person }: Creation, slot: number): void {
  person.setState(({ photos }) => ({ photos: photos.with(slot, null) }));
}

/** Fills the empty slots, or all of them anew when none is empty. */
export async function handlePhotoDrop(creation: Creation, files: File[]): Promise<void> {
  const { photos, arriving } = creation.person.getState();
  const empty = photoSlots.filter((slot) => photos[slot] === null && !arriving.includes(slot));
  const targets = empty.length > 0 ? empty : photoSlots;
  const pictures = files.filter(isPicture).slice(0, targets.length);
  const paths = await pathsOfDroppedFiles(pictures);
  await Promise.all(
    paths.map((srcPath, index) =>
      fillSlot(creation, targets[index]!, () => bridge()!.imageSaveToProject({ srcPath })),
    ),
  );
}

async function fillSlot(
  { person }: Creation,
  slot: number,
  keep: () => Promise<Result<{ filePath: string }>>,
): Promise<void> {
  person.setState(({ arriving }) => ({ arriving: [...arriving, slot], photoError: null }));
  const kept = await keep().catch(failure);
  person.setState(({ arriving, photos }) => ({
    arriving: arriving.filter((each) => each !== slot),
    ...(kept.success && { photos: photos.with(slot, kept.filePath) }),
    ...(!kept.success && kept.error && { photoError: kept.error }),
  }));
}

/** For the main process, which keeps them with the actor. */
export function readReferencePhotosBase64(photos: string[]): Promise<ReferencePhoto[]> {
  return Promise.all(
    photos.map(async (photo) => {
      const answer = await fetch(localUrl(photo));
      if (!answer.ok) throw new Error("A photo can't be read. Choose it again.");
      const [head = "", data = ""] = (await dataUrlOf(await answer.blob())).split(",");
      return { data, mimeType: head.match(/^data:([^;]+)/)?.[1] ?? "image/jpeg" };
    }),
  );
}

function dataUrlOf(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}
