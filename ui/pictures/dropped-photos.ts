import { createStore } from "../stores/create-store.ts";
import { ifSameProject, projectToken } from "../stores/film.ts";
import { type KeptPhotos, keepPhotos } from "./keep-photos.ts";

/** A photo that was dropped on a slot: on its way, or refused. */
interface DroppedPhoto {
  isCopying: boolean;
  copies?: Promise<KeptPhotos>;
  problem?: string;
}

/** By film and slot: a large photo takes seconds to copy, and finds its slot whatever is looked at by then. */
const useDroppedPhotos = createStore<Record<string, DroppedPhoto | undefined>>(() => ({}));

const placeOf = (slot: string) => `${projectToken()} ${slot}`;

export function useDroppedPhoto(slot: string): DroppedPhoto | undefined {
  return useDroppedPhotos((photos) => photos[placeOf(slot)]);
}

/** Something else was done to the slot: a photo that was on its way there is no longer wanted. */
export function forgetDroppedPhoto(slot: string): void {
  useDroppedPhotos.setState({ [placeOf(slot)]: undefined });
}

/** Those that are on their way to the slots whose names begin so. */
export function photosOnTheirWay(slots: string): Promise<KeptPhotos>[] {
  return Object.entries(useDroppedPhotos.getState()).flatMap(([place, photo]) =>
    photo?.copies && place.startsWith(placeOf(slots)) ? photo.copies : [],
  );
}

export async function dropPhoto(slot: string, file: File, take: (path: string) => void): Promise<void> {
  const film = projectToken();
  const place = placeOf(slot);
  const copies = keepPhotos([file]);
  const photo: DroppedPhoto = { isCopying: true, copies };
  useDroppedPhotos.setState({ [place]: photo });
  const { photos, error } = await copies;
  if (useDroppedPhotos.getState()[place] !== photo) return;
  const [path] = photos;
  useDroppedPhotos.setState({ [place]: path ? undefined : { isCopying: false, problem: error } });
  if (path) ifSameProject(film, () => take(path));
}
