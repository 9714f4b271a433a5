import type { LateArrivalEvent } from "../../common/late-arrival.ts";
import { sceneTitle } from "../../common/screenplay/scene-numbers.ts";
import { counted, dayOf } from "../../common/words.ts";
import { onStudioEvent } from "../bridge.ts";
import { takeInLateRender } from "../create/panel/render.ts";
import { sceneOfSwap } from "../direct/face-swap/swaps.ts";
import { takeInLatePicture } from "../direct/picture-orders.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { keepRestyledClip } from "../film/restyled-clips.ts";
import { createStore } from "../stores/create-store.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { idOfFilmAt, projectToken } from "../stores/film.ts";
import { useProductionStore } from "../stores/production.ts";
import type { AppMode } from "../stores/project.ts";

/** What was ordered before the studio was closed, and has come now. Whatever lists it reads again, and one toast says
 *  where it is. */
export interface LateToast extends Whereabouts {
  /** The `projectToken()` of its film. */
  film: string | null;
  /** "picture" */
  noun: string;
  /** Of those that came to the same place. */
  count: number;
}

interface Whereabouts {
  text: string;
  /** The room that shows it, and there the scene. */
  room: AppMode;
  sceneNumber?: number;
}

export const useLateToasts = createStore<{ toasts: readonly LateToast[] }>(() => ({ toasts: [] }));

export function followLateArrivals(): () => void {
  return onStudioEvent("orders:late-arrival", (arrival) => {
    const film = arrival.projectPath ? idOfFilmAt(arrival.projectPath) : projectToken();
    void inItsFilm(film, () => announce({ ...takeIn(arrival), film, noun: arrival.what, count: 1 }));
  });
}

/** A storyboard has many pictures, and one toast. */
function announce(toast: LateToast): void {
  const { toasts } = useLateToasts.getState();
  const like = toasts.find(
    ({ film, noun, text }) => film === toast.film && noun === toast.noun && text === toast.text,
  );
  const others = toasts.filter((one) => one !== like);
  useLateToasts.setState({ toasts: [...others, { ...toast, count: 1 + (like?.count ?? 0) }] });
}

export function dismissLateToast(toast: LateToast): void {
  useLateToasts.setState(({ toasts }) => ({ toasts: toasts.filter((one) => one !== toast) }));
}

/** "Picture ready", "8 pictures ready". */
export function titleOf({ noun, count }: LateToast): string {
  const words = count > 1 ? counted(count, noun) : noun.charAt(0).toUpperCase() + noun.slice(1);
  return `${words} ready`;
}

function takeIn(arrival: LateArrivalEvent): Whereabouts {
  const { what, file, duration = 0, sceneNumber } = arrival;
  if (what === "picture") return takeInPicture(arrival);
  if (what === "audition") return { text: inScene(sceneNumber), room: "cast" };
  const swapped = what === "new face" ? sceneOfSwap(file) : undefined;
  if (swapped !== undefined) return { text: inScene(swapped), room: "direct", sceneNumber: swapped };
  const name = `${what === "new face" ? "New face" : "Restyled"} ${dayOf(Date.now())}`;
  keepRestyledClip({ name, filePath: file, duration });
  return { text: "In the Clip Bin", room: "edit" };
}

function takeInPicture({ file, slot, sceneNumber }: LateArrivalEvent): Whereabouts {
  const isInPlace = slot && takeInLatePicture(slot, file);
  useDirectRunStore.setState(({ latePictures }) => ({ latePictures: latePictures + 1 }));
  const folders = file.split(/[/\\]/);
  const kind = slot?.shows ?? Object.keys(kinds).find((folder) => folders.includes(folder)) ?? "";
  const what = kinds[kind] ?? "";
  if (sceneNumber === undefined) {
    if (kind === "Renders") {
      takeInLateRender(file);
      return { text: "Among the renders in Create", room: "render" };
    }
    return { text: "Among the earlier pictures of the actor", room: "cast" };
  }
  const text = [what, inScene(sceneNumber)].filter(Boolean).join(" · ");
  // Nothing lists earlier body shots.
  const elsewhere = kind === "body shot" ? "in the folder Wardrobe" : "among the earlier pictures";
  return { text: slot && !isInPlace ? `${text}, ${elsewhere}` : text, room: "direct", sceneNumber };
}

/** By the place that waited for the picture, or the folder in which it lies. */
const kinds: Record<string, string> = {
  location: "Location",
  "opening frame": "Opening frame",
  look: "Look",
  "body shot": "Body shot",
  Renders: "",
  Locations: "Location",
  OpeningFrames: "Opening frame",
  ScreenTests: "Look",
  Storyboards: "Storyboard",
  storyboards: "Storyboard",
};

function inScene(sceneNumber: number | undefined): string {
  return sceneNumber === undefined ? "" : sceneTitle(useProductionStore.getState().scenes, sceneNumber);
}
