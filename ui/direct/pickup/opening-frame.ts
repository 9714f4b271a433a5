import { sceneKey } from "../../../common/continuity.ts";
import { firstPicture, frameToFilm } from "../../../common/direct/first-picture.ts";
import { bridge } from "../../bridge.ts";
import type { TakeIn } from "../../film/follow-orders.ts";
import { forgetFailure } from "../../film/orders.ts";
import { placeOrder } from "../../film/place-order.ts";
import { remembered } from "../../kit/remembered.ts";
import { isExtractedStill } from "../../media/extracted-stills.ts";
import { createStore } from "../../stores/create-store.ts";
import { folderOfFilm, idOfFilmAt, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { openingFrameRequest } from "./shoot-pickup.ts";

/** Where an opening frame can come from. */
export type PickupFrameTab = "capture" | "captures" | "bin" | "generate" | "upload" | "none";

/** What the pickup dialog starts from when it is opened again, also after a restart. */
export const pickupDraft = remembered<{
  prompt: string;
  framePath: string | null;
  frameTab: PickupFrameTab;
  /** The frame's: it has no place in another one. */
  film?: string;
}>("qvtr:pickup-state", { prompt: "", framePath: null, frameTab: "bin" });

/** For which film a frame was chosen last, as `projectToken()` names it: another one may get the folder of the first. */
let chosenFor = filmOfDraft();

function filmOfDraft(): string | null {
  const { film } = pickupDraft.read();
  return film ? idOfFilmAt(film) : projectToken();
}

function chosenFrame(): string | null {
  return chosenFor === projectToken() ? pickupDraft.read().framePath : null;
}

/** The frame that the next pickup shot begins with. */
export const useOpeningFrame = createStore<{
  path: string | null;
  tab: PickupFrameTab;
}>(() => ({ path: null, tab: "bin" }));

/** What the dialog offers: the one that was chosen last in this film, else the one that the scene itself begins with. */
export function firstFrame(sceneNumber: number | null): string | null {
  const scene = useProjectStore.getState().sceneContinuity[sceneKey(sceneNumber ?? 0)];
  return chosenFrame() || (firstPicture(scene) ?? frameToFilm(scene))?.imagePath || null;
}

/** Takes a frame, or none, for the next pickup shot, whether the dialog is open or not. */
export function setOpeningFrame(path: string | null, tab = useOpeningFrame.getState().tab): void {
  useOpeningFrame.setState({ path, tab });
  chosenFor = projectToken();
  const film = folderOfFilm() ?? undefined;
  pickupDraft.write({ ...pickupDraft.read(), framePath: path, frameTab: tab, film });
}

/** Looks among the frames of another place, which chooses none of them yet. "None" is a choice. */
export function openFrameTab(tab: PickupFrameTab): void {
  if (tab === "none") setOpeningFrame(null, tab);
  else {
    useOpeningFrame.setState({ tab });
    pickupDraft.write({ ...pickupDraft.read(), frameTab: tab });
  }
}

/** For one that the film-maker picked out among pictures. A challenge waits for it. */
export function chooseOpeningFrame(path: string, tab?: PickupFrameTab): void {
  setOpeningFrame(path, tab);
  forgetFailure(...framePlace);
  fireWindowEvent("pickup_reference_uploaded", {
    source: isExtractedStill(path) ? "extracted_still" : "file_upload",
  });
}

/** It is paid for, so there is one at a time, also while the dialog is closed. */
export const framePlace = ["frame", "film"] as const;

/** Has a frame painted from the prompt. */
export async function paintOpeningFrame(prompt: string, sceneNumber: number | null): Promise<void> {
  const [kind, place] = framePlace;
  await placeOrder({ kind, place, about: {} }, async (address) =>
    bridge()!.generatePickupFrame(await openingFrameRequest(prompt, sceneNumber), address),
  );
}

/** One that was chosen while nobody could see it come stays. */
export const takeInOpeningFrame: TakeIn<"frame"> = ({ answer }, wasAway) => {
  if (answer?.success && !(wasAway && chosenFrame())) setOpeningFrame(answer.path);
  return { text: "Among the opening frames", room: "direct" };
};
