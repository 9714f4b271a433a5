/*
 * Guards the id rules of the look catalogs and the edge cases of getLookPreset.
 */
import { expect, it } from "vitest";
import { animationStylePresets } from "./animation-styles.ts";
import { aspectRatioLooks } from "./aspect-ratio-looks.ts";
import { cinematographerLooks } from "./cinematographer-looks.ts";
import { eraFilmLooks } from "./era-film-looks.ts";
import { eras } from "./eras.ts";
import { filmStocks } from "./film-stocks.ts";
import { genres } from "./genres.ts";
import { getLookPreset, lookPresets } from "./look-presets.ts";
import { tvLooks } from "./tv-looks.ts";

it("finds each entry of a catalog by an id of its own", () => {
  // Grouped catalogs are flattened first, so an id may not recur in another group either; film and
  // television looks count as one catalog.
  const catalogs = [
    lookPresets,
    animationStylePresets,
    aspectRatioLooks,
    cinematographerLooks,
    eras,
    genres,
    Object.values(filmStocks).flat(),
    [...Object.values(eraFilmLooks), ...Object.values(tvLooks)].flat(),
  ];
  for (const catalog of catalogs) {
    const ids = catalog.map(({ id }) => id);
    // A Set drops repeats: ["a", "b", "a"] would become ["a", "b"] and fail, with the repeated id
    // visible in the diff.
    expect(ids).toEqual([...new Set(ids)]);
  }
  expect(getLookPreset("noir")?.contentMode).toBe("live-action");
  // "toString" would be found if the lookup used a plain object.
  for (const id of ["custom", "", "toString", undefined]) expect(getLookPreset(id)).toBeUndefined();
});
