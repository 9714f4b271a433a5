/*
 * Compares the film's names with the items of a section and yields the first few that are missing
 * there. `namesFor` picks the source by section, `suggestedNames` filters it without touching a
 * store, and the hook feeds it from the production store.
 */
import { withoutSlashes } from "../../../common/path-segments.ts";
import { plainName } from "../../../common/screenplay/names.ts";
import { useProductionStore } from "../../stores/production.ts";

type Named = { name: string };

/** Who and what the film has and its lookbook doesn't yet. */
export interface FilmNames {
  locations: readonly Named[];
  characters: readonly Named[];
  actors: readonly Named[];
  scenes: readonly { location: string }[];
}

const most = 8;

/** Names for new items of a section. Items are called like folders: "HOUSE/GARDEN" is there as "HOUSE-GARDEN". */
export function suggestedNames(sectionId: string, film: FilmNames, items: readonly Named[]): string[] {
  const known = new Set(items.map(({ name }) => plainName(name)));
  const suggested: string[] = [];
  for (const name of namesFor(sectionId, film)) {
    // Compared in the form it would have as a folder, but pushed below as the film writes it.
    const folder = plainName(withoutSlashes(name));
    // Dots alone name no folder.
    if (known.has(folder) || /^\s*\.{0,2}\s*$/.test(folder)) continue;
    // Catches names that come twice in the film itself, such as a location that is also the place
    // of a scene.
    known.add(folder);
    suggested.push(name);
  }
  return suggested.slice(0, most);
}

export function useSuggestedNames(sectionId: string, items: readonly Named[]): string[] {
  const { locations, characters, actors, scenes } = useProductionStore();
  return suggestedNames(sectionId, { locations, characters, actors, scenes }, items);
}

function namesFor(sectionId: string, { locations, characters, actors, scenes }: FilmNames): string[] {
  const namesOf = (records: readonly Named[]) => records.map(({ name }) => name);
  switch (sectionId) {
    case "locations":
      // Records come first, so their spelling wins where a scene has the same place: "JO'S DINER"
      // rather than "Jo’s diner".
      return [...namesOf(locations), ...scenes.map(({ location }) => inSentenceCase(location))];
    case "characters":
      return namesOf(characters);
    case "actors":
      return namesOf(actors);
    default:
      return [];
  }
}

/**
 * "DRIVE-IN" becomes "Drive-in".
 */
function inSentenceCase(name: string): string {
  return name.slice(0, 1).toUpperCase() + name.slice(1).toLowerCase();
}
