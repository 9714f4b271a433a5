import path from "node:path";
import { expect, test } from "vitest";
import { selectReferenceImages } from "./reference-images.ts";

const here = path.resolve("docs/studio.png");
const cast = (...names: string[]) =>
  names.map((name) => ({ characterName: name, headshotPath: name === "GHOST" ? "/gone.png" : here }));

test.each([
  { actors: cast("ANNA", "GHOST", "TOM", "EVE"), pictures: 3, unseen: ["GHOST", "EVE"] },
  { actors: cast("ANNA"), pictures: 3, unseen: [] },
  { actors: cast("GHOST"), pictures: 2, unseen: ["GHOST"] },
])("$pictures pictures go to the engine, and $unseen are described", ({ actors, pictures, unseen }) => {
  const chosen = selectReferenceImages({ actors, keyScenePath: here, wardrobeOrLocationPath: here });
  expect(chosen).toEqual({
    referenceImages: Array(pictures).fill(here),
    actorsNeedingDetailedDescription: unseen,
  });
});
