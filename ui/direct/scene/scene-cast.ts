import { sceneKey } from "../../../common/continuity.ts";
import type { FilmRecords } from "../../../common/direct/film-records.ts";
import type { FacesInScene } from "../../../common/direct/picture-slot.ts";
import { buildCharacterPackages, summarizeActor } from "../../../common/direct/scene-cast.ts";
import type { SceneRecord } from "../../../common/production.ts";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import type { Role } from "./scene-changes.ts";

/** A role of the scene, as its slot shows it. */
export interface CastEntry extends Role {
  characterName: string;
  actorName?: string;
  headshotPath?: string;
  /** Of the actor; while nobody plays the role, all that the film says of it. */
  physicalDescription: string;
  /** Of the role, in the director's words. */
  description: string;
  /** What they wear in the scene, as far as somebody has said so. */
  wardrobe: string;
  /** Nobody else may say their lines, so they are filmed also when they are taken off the card. */
  isSpeaking: boolean;
}

/** Everybody who is filmed in the scene, in the order of the film's characters. */
export function castInScene(film: FilmRecords, scene: SceneRecord): CastEntry[] {
  const packages = buildCharacterPackages(film, scene);
  return film.characters.flatMap(({ id, name, description = "" }) => {
    const inScene = packages.find(({ characterId }) => characterId === id);
    if (!inScene) return [];
    const { actor, sceneWardrobe, physicalDescription = "", dialogueText } = inScene;
    return {
      ...{ characterId: id, characterName: name, description },
      actorId: actor?.id ?? null,
      actorName: actor?.name,
      headshotPath: actor?.headshotPath || undefined,
      physicalDescription: actor ? summarizeActor(actor) : physicalDescription,
      wardrobe: sceneWardrobe?.description ?? "",
      isSpeaking: dialogueText !== undefined,
    };
  });
}

export function facesIn(cast: readonly CastEntry[]): FacesInScene {
  return Object.fromEntries(cast.map(({ characterId, headshotPath = null }) => [characterId, headshotPath]));
}

/** Whether all of them play there still, and look the same. Who was recast while a picture was painted must not come back
 *  with it in the next take. */
export function areStillCast(faces: FacesInScene = {}): boolean {
  const { characters } = useProductionStore.getState();
  const { whoPlays } = useCastStore.getState();
  return characters.every(
    ({ id, name }) => !(id in faces) || faces[id] === (whoPlays(name)?.headshotPath || null),
  );
}

/** Those who have a slot on the scene's card. */
export function useCastOnCard(sceneNumber: number): CastEntry[] {
  const key = sceneKey(sceneNumber);
  const scene = useProductionStore(({ scenes }) => scenes.find(({ number }) => number === sceneNumber));
  const characters = useProductionStore((state) => state.characters);
  const screenplay = useScreenplayStore((state) => state.screenplayJSON);
  const castRoster = useProjectStore((state) => state.sceneContinuity[key]?.castRoster);
  const looks = useProjectStore((state) => state.sceneContinuity[key]?.characters);
  const { whoPlays } = useCastStore();
  if (!scene) return [];
  const sceneContinuity = { [key]: { castRoster, characters: looks } };
  const film = { screenplay, characters, whoPlays, scenes: [], locations: [], sceneContinuity };
  return castInScene(film, scene).filter(({ characterId }) => !castRoster?.removed?.includes(characterId));
}
