import { uniqueTime } from "../../../common/identifiers.ts";
import { keepPhotos } from "../../pictures/keep-photos.ts";
import { createStore } from "../../stores/create-store.ts";
import type { CreateModeId } from "./render-modes.ts";
import { type CreateReferenceSlot, changeRefs, useCreateSettings } from "./settings.ts";

/** A photo that was dropped on a slot: on its way, or refused. */
interface DroppedPhoto {
  isCopying: boolean;
  problem?: string;
}

/** By mode and slot: a phone's photo takes seconds to copy, and finds its slot whatever is looked at by then. */
const useDroppedPhotos = createStore<Record<string, DroppedPhoto | undefined>>(() => ({}));

const placeOf = (model: CreateModeId, index: number) => `${model} ${index}`;

export function useDroppedPhoto(index: number): DroppedPhoto | undefined {
  const model = useCreateSettings((settings) => settings.model);
  return useDroppedPhotos((photos) => photos[placeOf(model, index)]);
}

/** Whether a slot of the present mode waits for its photo. A render would be painted, and paid for, without it. */
export function useIsCopying(): boolean {
  const { model, refs } = useCreateSettings();
  return useDroppedPhotos((photos) => refs.some((_, index) => photos[placeOf(model, index)]?.isCopying));
}

/** The user has read why it was refused. */
export function forgetDroppedPhoto(index: number): void {
  useDroppedPhotos.setState({ [placeOf(useCreateSettings.getState().model, index)]: undefined });
}

/** Fills or empties a slot of the present mode. A photo that was on its way there is no longer wanted. */
export function changeSlot(index: number, slot: CreateReferenceSlot | null): void {
  fill(useCreateSettings.getState().model, index, slot);
}

/** Puts a picture into the first empty slot; with all of them full, into the first. */
export function fillFreeSlot(path: string): void {
  const { model, refs } = useCreateSettings.getState();
  const photos = useDroppedPhotos.getState();
  const free = refs.findIndex((slot, index) => !slot && !photos[placeOf(model, index)]?.isCopying);
  if (refs.length > 0) changeSlot(Math.max(0, free), slotFor(path));
}

export async function dropPhoto(index: number, file: File): Promise<void> {
  const { model } = useCreateSettings.getState();
  const place = placeOf(model, index);
  const photo = { isCopying: true };
  useDroppedPhotos.setState({ [place]: photo });
  const { photos, error } = await keepPhotos([file]);
  if (useDroppedPhotos.getState()[place] !== photo) return;
  const [path] = photos;
  if (path) fill(model, index, { ...slotFor(path), name: file.name });
  else useDroppedPhotos.setState({ [place]: { isCopying: false, problem: error } });
}

function fill(model: CreateModeId, index: number, slot: CreateReferenceSlot | null): void {
  useDroppedPhotos.setState({ [placeOf(model, index)]: undefined });
  changeRefs(model, (refs) => refs.with(index, slot));
}

export function slotFor(path: string): CreateReferenceSlot {
  return { id: String(uniqueTime()), path, name: path.split("/").at(-1) || "image" };
}
