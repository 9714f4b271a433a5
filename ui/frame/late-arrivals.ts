import type { LateArrivalEvent } from "../../common/late-arrival.ts";
import { sceneTitle } from "../../common/screenplay/scene-numbers.ts";
import { dayOf } from "../../common/words.ts";
import { onStudioEvent } from "../bridge.ts";
import { sceneOfSwap } from "../direct/face-swap/swaps.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { keepRestyledClip } from "../film/restyled-clips.ts";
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
  const swapped = what === "new face" ? sceneOfSwap(file) : undefined;
  if (swapped !== undefined) return { text: inScene(swapped), room: "direct", sceneNumber: swapped };
  const name = `${what === "new face" ? "New face" : "Restyled"} ${dayOf(Date.now())}`;
  keepRestyledClip({ name, filePath: file, duration });
  return { text: "In the Clip Bin", room: "edit" };
}

function inScene(sceneNumber: number | undefined): string {
  return sceneNumber === undefined ? "" : sceneTitle(useProductionStore.getState().scenes, sceneNumber);
}
