import { messageOf } from "../../../common/result.ts";
import { remembered } from "../../kit/remembered.ts";
import { isExtractedStill } from "../../media/extracted-stills.ts";
import { createStore } from "../../stores/create-store.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { generatePickupOpeningFrame } from "./shoot-pickup.ts";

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

/** The frame that the next pickup shot begins with. */
export const useOpeningFrame = createStore<{
  path: string | null;
  tab: PickupFrameTab;
  /** Goes on while the dialog is closed. */
  isPainting: boolean;
  /** Why the last frame did not come. */
  problem: string | null;
}>(() => ({ path: null, tab: "bin", isPainting: false, problem: null }));

/** Takes a frame, or none, for the next pickup shot, whether the dialog is open or not. */
export function setOpeningFrame(path: string | null, tab = useOpeningFrame.getState().tab): void {
  useOpeningFrame.setState({ path, tab, problem: null });
  const film = useProjectStore.getState().currentProject?.path ?? undefined;
  pickupDraft.write({ ...pickupDraft.read(), framePath: path, frameTab: tab, film });
}

/** For one that the film-maker picked out among pictures. A challenge waits for it. */
export function chooseOpeningFrame(path: string, tab?: PickupFrameTab): void {
  setOpeningFrame(path, tab);
  fireWindowEvent("pickup_reference_uploaded", {
    source: isExtractedStill(path) ? "extracted_still" : "file_upload",
  });
}

/** Has a frame painted from the prompt. It is paid for, so there is one at a time. */
export async function paintOpeningFrame(prompt: string, sceneNumber: number | null): Promise<void> {
  if (useOpeningFrame.getState().isPainting) return;
  const film = projectToken();
  useOpeningFrame.setState({ isPainting: true, problem: null });
  try {
    const path = await generatePickupOpeningFrame(prompt, sceneNumber);
    // In another film it waits among that film's opening frames.
    ifSameProject(film, () => setOpeningFrame(path));
  } catch (error) {
    ifSameProject(film, () => useOpeningFrame.setState({ problem: messageOf(error) }));
  } finally {
    useOpeningFrame.setState({ isPainting: false });
  }
}
