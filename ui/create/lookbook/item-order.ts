import { withoutSlashes } from "../../../common/path-segments.ts";
import type { SceneRecord } from "../../../common/production.ts";
import { remembered } from "../../kit/remembered.ts";

/** The names of a section's items as the user arranged them. All films share it: an item finds its place by its name. */
export type LookbookItemOrder = Readonly<Record<string, readonly string[]>>;

export const keptItemOrder = remembered<LookbookItemOrder>("lookbook-item-order", {}, (kept) => {
  const sections = Object.entries(kept && typeof kept === "object" ? kept : {});
  return Object.fromEntries(sections.filter(([, names]) => Array.isArray(names)));
});

type Named = { name: string };

/** As the user arranged them; else places in the order in which the script visits them, and all other items by name. */
export function inDisplayOrder<Item extends Named>(
  items: readonly Item[],
  sectionId: string,
  order: LookbookItemOrder,
  scenes: readonly Pick<SceneRecord, "location">[],
): Item[] {
  const arranged = order[sectionId];
  const rankOf = arranged
    ? ({ name }: Item) => arranged.indexOf(name)
    : sectionId === "locations"
      ? ({ name }: Item) => scenes.findIndex(({ location }) => isSamePlace(location, name))
      : () => -1;
  const ranked = items.map((item) => ({ item, rank: rankOf(item) }));
  const placed = ranked.filter(({ rank }) => rank >= 0).sort((one, other) => one.rank - other.rank);
  const others = ranked.filter(({ rank }) => rank < 0);
  if (!arranged) others.sort((one, other) => one.item.name.localeCompare(other.item.name));
  return [...placed, ...others].map(({ item }) => item);
}

/** Items are called like folders: "HOUSE/GARDEN" is "HOUSE-GARDEN" there. */
function isSamePlace(location: string, name: string): boolean {
  const [place, item] = [withoutSlashes(location).toLowerCase(), name.toLowerCase()];
  return place !== "" && (place.includes(item) || item.includes(place));
}

/** The item takes the place that the other one had. Names of other films keep theirs at the end. */
export function withItemMoved(
  order: LookbookItemOrder,
  sectionId: string,
  shown: readonly Named[],
  dragged: string,
  target: string,
): LookbookItemOrder {
  const names = shown.map(({ name }) => name);
  const place = names.indexOf(target);
  if (dragged === target || place < 0 || !names.includes(dragged)) return order;
  const moved = names.filter((name) => name !== dragged).toSpliced(place, 0, dragged);
  const ofOtherFilms = (order[sectionId] ?? []).filter((name) => !names.includes(name));
  return { ...order, [sectionId]: [...moved, ...ofOtherFilms] };
}

/** The names of pictures that were set as thumbnails, the last one first. All films share them: a picture's name is its
 *  own. */
const keptThumbnails = remembered<readonly string[]>("lookbook-thumbnails", [], (kept) =>
  Array.isArray(kept) ? kept : [],
);

export function keepThumbnail(path: string): void {
  const name = path.slice(path.lastIndexOf("/") + 1);
  keptThumbnails.write([name, ...keptThumbnails.read().filter((other) => other !== name)]);
}

/** What was set as an item's thumbnail stands before its other pictures. */
export function thumbnailsFirst<Picture extends Named>(pictures: readonly Picture[]): Picture[] {
  const thumbnails = keptThumbnails.read();
  const rankOf = ({ name }: Named) => [...thumbnails, name].indexOf(name);
  return pictures.toSorted((one, other) => rankOf(one) - rankOf(other));
}
