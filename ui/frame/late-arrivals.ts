import type { LateArrivalEvent } from "../../common/late-arrival.ts";
import { sceneTitle } from "../../common/screenplay/scene-numbers.ts";
import { dayOf } from "../../common/words.ts";
import { onStudioEvent } from "../bridge.ts";
import { takeInLateRender } from "../create/panel/render.ts";
import { sceneOfSwap } from "../direct/face-swap/swaps.ts";
import { takeInLatePicture } from "../direct/picture-orders.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { keepRestyledClip } from "../film/restyled-clips.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { idOfFilmAt, projectToken } from "../stores/film.ts";
import { useProductionStore } from "../stores/production.ts";
import { announce, type Whereabouts } from "./late-toasts.ts";

/** What was ordered before the studio was closed, and has come now. Whatever lists it reads again, and one toast says
 *  where it is. */
export function followLateArrivals(): () => void {
  return onStudioEvent("orders:late-arrival", (arrival) => {
    const film = arrival.projectPath ? idOfFilmAt(arrival.projectPath) : projectToken();
    void inItsFilm(film, () => announce({ ...takeIn(arrival), film, noun: arrival.what }));
  });
}

function takeIn(arrival: LateArrivalEvent): Whereabouts {
  const { what, file, duration = 0 } = arrival;
  if (what === "picture") return takeInPicture(arrival);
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
