/*
 * Checks which names are suggested, in which order, and how many at most.
 */
import { expect, test } from "vitest";
import { suggestedNames } from "./suggestions.ts";

const named = (...names: string[]) => names.map((name) => ({ name }));

test("what the script names and the lookbook lacks is suggested, the film's locations first", () => {
  const film = {
    locations: named("JO'S DINER", "", "HOUSE/GARDEN"),
    characters: named("MARA", "..", ...Array.from({ length: 9 }, (_, index) => `GUEST ${index}`)),
    actors: [],
    scenes: ["JO’S DINER", "DRIVE-IN", "", "DRIVE-IN", "ATTIC"].map((location) => ({ location })),
  };
  const suggested = (section: string, ...items: string[]) => suggestedNames(section, film, named(...items));
  // "JO’S DINER" is the same place as "JO'S DINER", and "ATTIC" is known as "Attic", so the five
  // scenes add only one name.
  expect(suggested("locations", "Attic")).toEqual(["JO'S DINER", "HOUSE/GARDEN", "Drive-in"]);
  expect(suggested("locations", "Jo’s diner", "House-Garden")).toEqual(["Drive-in", "Attic"]);
  // "MARA" is known and ".." is passed over; of the nine guests the last is cut off.
  expect(suggested("characters", "Mara")).toHaveLength(8);
  expect(suggested("characters")).not.toContain("..");
  expect(suggested("props")).toEqual([]);
});
