import { genderIn, knownOf } from "../../common/cast/appearance.ts";
import { plainName } from "../../common/screenplay/names.ts";
import type { Actor, CastStore } from "./cast.ts";

export type ActorFilter = Pick<
  CastStore,
  "sourceFilter" | "favoritesOnly" | "searchQuery" | "genderFilter" | "ageFilter"
>;

/** Both ends count; an actor of 50 is in the last two. */
const ages: Record<string, [from: number, to: number]> = {
  "18-25": [18, 25],
  "26-35": [26, 35],
  "36-50": [36, 50],
  "50+": [50, Number.POSITIVE_INFINITY],
};

/** Whether the library shows an actor. */
export function passesFilter(actor: Actor, filter: ActorFilter): boolean {
  const { sourceFilter, favoritesOnly, searchQuery, genderFilter, ageFilter } = filter;
  if (sourceFilter === "my-actors" && actor.source !== "custom") return false;
  if (sourceFilter === "preloaded" && actor.source !== "preloaded") return false;
  if (favoritesOnly && !actor.isFavorite) return false;
  if (searchQuery && !plain(actor.name ?? "").includes(plain(searchQuery.trim()))) return false;
  const { gender = "" } = actor;
  if (genderFilter !== "all" && gender !== genderFilter && genderIn(gender) !== genderFilter) return false;
  const span = ages[ageFilter];
  if (!span) return true;
  const { age } = knownOf(actor);
  return typeof age !== "number" || (age >= span[0] && age <= span[1]);
}

/** "Renée O’Neil" is found by "renee o'neil". */
function plain(name: string): string {
  return plainName(name)
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "");
}
