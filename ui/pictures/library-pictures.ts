import { useMemo } from "react";
import { plainPath } from "../../common/local-path.ts";
import type { CharacterRecord, LocationRecord } from "../../common/production.ts";
import { type Actor, useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";
import type { LibrarySection } from "./sources.ts";

/** The pictures that the film's records and the user's actors bring into the sections of the library. */
export function useRecordedPictures(): Partial<Record<LibrarySection, string[]>> {
  const locations = useProductionStore((state) => state.locations);
  const characters = useProductionStore((state) => state.characters);
  const actors = useCastStore((state) => state.actors);
  return useMemo(
    () => ({
      locations: filled(locations.flatMap(ofLocation)),
      actors: filled(actors.flatMap(ofActor)),
      characters: filled(characters.flatMap(ofCharacter)),
    }),
    [locations, characters, actors],
  );
}

const ofLocation = ({ referenceImages }: LocationRecord) => referenceImages ?? [];

function ofActor({ headshotPath, referenceImages, generatedImages }: Actor) {
  return [
    headshotPath,
    ...Object.values(referenceImages ?? {}).flat(),
    ...(generatedImages ?? []).map(({ path }) => path),
  ];
}

function ofCharacter({ defaultWardrobe, sceneWardrobes }: CharacterRecord) {
  return [defaultWardrobe, ...(sceneWardrobes ?? [])].map((wardrobe) => wardrobe?.referenceImagePath);
}

function filled(paths: (string | null | undefined)[]): string[] {
  return paths.flatMap((path) => (path ? plainPath(path) : []));
}
