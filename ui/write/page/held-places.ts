import type { Mappable } from "prosemirror-transform";
import { projectToken } from "../../stores/film.ts";

/** A place in a film's script that stays where it is in the text, whatever is written before it or after it. */
export interface HeldPlace {
  film: string | null;
  pos: number;
}

const held = new Set<HeldPlace>();

export function holdPlace(pos: number): HeldPlace {
  const place = { film: projectToken(), pos };
  held.add(place);
  return place;
}

export function letGo(place: HeldPlace): void {
  held.delete(place);
}

/** The open film's script was edited. */
export function movePlaces(edit: Mappable): void {
  const film = projectToken();
  for (const place of held) if (place.film === film) place.pos = edit.map(place.pos);
}
