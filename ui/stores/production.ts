import { newId } from "../../common/identifiers.ts";
import type {
  CharacterRecord,
  LocationRecord,
  ProductionActorRecord,
  SceneRecord,
  ShotRecord,
  WardrobeRecord,
} from "../../common/production.ts";
import { patched, storedAlike, takeOver, withChanged, without } from "../../common/records.ts";
import { fireWindowEvent } from "../window-events.ts";
import { createStore } from "./create-store.ts";

/** The breakdown of the open film: who is in it, where it plays, its scenes and its shot types. Others derive it
 *  from the script; here it is kept, stamped and given ids. */
export interface ProductionStore {
  characters: CharacterRecord[];
  locations: LocationRecord[];
  /** Actors of older films; today's are in the cast store. */
  actors: ProductionActorRecord[];
  scenes: SceneRecord[];
  shots: ShotRecord[];

  setScenes(scenes: SceneRecord[]): void;
  updateScene(sceneNumber: number, patch: Partial<SceneRecord>): void;

  /** Each `add…` answers the new record's id. */
  addCharacter(character: Partial<CharacterRecord>): string;
  updateCharacter(id: string, patch: Partial<CharacterRecord>): void;
  deleteCharacter(id: string): void;
  getCharacterById(id: string): CharacterRecord | undefined;
  addWardrobeToCharacter(characterId: string, wardrobe: Omit<WardrobeRecord, "id">): void;
  updateCharacterWardrobe(characterId: string, wardrobeId: string, patch: Partial<WardrobeRecord>): void;
  deleteCharacterWardrobe(characterId: string, wardrobeId: string): void;
  castActorToCharacter(characterId: string, actorId: string): void;
  uncastCharacter(characterId: string): void;

  addLocation(location: Partial<LocationRecord>): string;
  updateLocation(id: string, patch: Partial<LocationRecord>): void;
  deleteLocation(id: string): void;
  getLocationById(id: string): LocationRecord | undefined;

  addActor(actor: Partial<ProductionActorRecord>): string;
  updateActor(id: string, patch: Partial<ProductionActorRecord>): void;
  deleteActor(id: string): void;
  getActorById(id: string): ProductionActorRecord | undefined;

  addShot(shot: Partial<ShotRecord>): string;
  updateShot(id: string, patch: Partial<ShotRecord>): void;
  deleteShot(id: string): void;

  /** Another film is open: nothing but the default shot types. */
  clearProduction(): void;
}

const startTime = now();

/** What every film starts with. */
export const defaultShots: ShotRecord[] = [
  ["WIDE SHOT", "Establishes the scene, shows environment and subject relationship."],
  ["CLOSE UP", "Tight framing on face or object, reveals emotion and fine detail."],
  ["MEDIUM SHOT", "Waist-up framing, standard for dialogue and character interaction."],
  ["OVER THE SHOULDER", "Conversation perspective, shows spatial relationship between two characters."],
  ["DUTCH ANGLE", "Tilted camera axis creates tension, unease, or psychological disorientation."],
].map(([name = "", description = ""], index) => ({
  id: `shot_default_${index + 1}`,
  name,
  description,
  fromScript: false,
  createdAt: startTime,
  updatedAt: startTime,
}));

export const useProductionStore = createStore<ProductionStore>((set, get) => {
  function changeWardrobes(characterId: string, change: (wardrobes: WardrobeRecord[]) => WardrobeRecord[]) {
    const character = get().getCharacterById(characterId);
    if (!character) return;
    get().updateCharacter(characterId, { sceneWardrobes: change(character.sceneWardrobes ?? []) });
  }

  return {
    characters: [],
    locations: [],
    actors: [],
    scenes: [],
    shots: defaultShots,

    /** The script is read again at every pause in typing, and most of its scenes are as they were. */
    setScenes: (next) =>
      set(({ scenes }) => ({
        scenes: takeOver(
          scenes,
          next.map((scene, index) => (storedAlike(scenes[index], scene) ? scenes[index]! : scene)),
        ),
      })),
    updateScene: (sceneNumber, patch) =>
      set(({ scenes }) => ({
        scenes: takeOver(
          scenes,
          scenes.map((scene) => (scene.number === sceneNumber ? patched(scene, patch) : scene)),
        ),
      })),

    addCharacter(fields) {
      const character: CharacterRecord = {
        ...fields,
        ...newRecord("char"),
        name: fields.name ?? "",
        scenes: fields.scenes ?? [],
        sceneWardrobes: [],
      };
      set(({ characters }) => ({ characters: [...characters, character] }));
      fireWindowEvent("character_created_in_panel", { hasName: character.name.trim() !== "" });
      return character.id;
    },
    updateCharacter: (id, patch) => set(({ characters }) => ({ characters: updated(characters, id, patch) })),
    deleteCharacter: (id) => set(({ characters }) => ({ characters: without(characters, id) })),
    getCharacterById: (id) => get().characters.find((character) => character.id === id),
    addWardrobeToCharacter: (characterId, wardrobe) =>
      changeWardrobes(characterId, (wardrobes) => [...wardrobes, { ...wardrobe, id: newId("wardrobe") }]),
    updateCharacterWardrobe: (characterId, wardrobeId, patch) =>
      changeWardrobes(characterId, (wardrobes) =>
        withChanged(wardrobes, wardrobeId, (wardrobe) => patched(wardrobe, patch)),
      ),
    deleteCharacterWardrobe: (characterId, wardrobeId) =>
      changeWardrobes(characterId, (wardrobes) => without(wardrobes, wardrobeId)),
    castActorToCharacter: (characterId, castActorId) => get().updateCharacter(characterId, { castActorId }),
    uncastCharacter: (characterId) => get().updateCharacter(characterId, { castActorId: null }),

    addLocation(fields) {
      const location: LocationRecord = {
        ...fields,
        ...newRecord("loc"),
        name: fields.name ?? "",
        scenes: fields.scenes ?? [],
        referenceImages: fields.referenceImages ?? [],
        isSet: fields.isSet ?? false,
      };
      set(({ locations }) => ({ locations: [...locations, location] }));
      return location.id;
    },
    updateLocation: (id, patch) => set(({ locations }) => ({ locations: updated(locations, id, patch) })),
    deleteLocation: (id) => set(({ locations }) => ({ locations: without(locations, id) })),
    getLocationById: (id) => get().locations.find((location) => location.id === id),

    addActor(fields) {
      const actor: ProductionActorRecord = {
        ...fields,
        ...newRecord("actor"),
        name: fields.name ?? "",
        facePhotos: fields.facePhotos ?? {},
        bodyPhotos: fields.bodyPhotos ?? {},
        isBuiltIn: false,
      };
      set(({ actors }) => ({ actors: [...actors, actor] }));
      return actor.id;
    },
    updateActor: (id, patch) => set(({ actors }) => ({ actors: updated(actors, id, patch) })),
    deleteActor: (id) => set(({ actors }) => ({ actors: without(actors, id) })),
    getActorById: (id) => get().actors.find((actor) => actor.id === id),

    addShot(fields) {
      const shot: ShotRecord = {
        ...fields,
        ...newRecord("shot"),
        name: fields.name ?? "",
        description: fields.description ?? "",
        fromScript: fields.fromScript ?? false,
      };
      set(({ shots }) => ({ shots: [...shots, shot] }));
      return shot.id;
    },
    updateShot: (id, patch) => set(({ shots }) => ({ shots: updated(shots, id, patch) })),
    deleteShot: (id) => set(({ shots }) => ({ shots: without(shots, id) })),

    clearProduction: () =>
      set({ characters: [], locations: [], actors: [], scenes: [], shots: defaultShots }),
  };
});

function newRecord(kind: string): { id: string; createdAt: string; updatedAt: string } {
  const time = now();
  return { id: newId(kind), createdAt: time, updatedAt: time };
}

/** Changes one record; a change that makes a difference also tells when it was made. */
function updated<Item extends { id: string; updatedAt: string }>(
  list: Item[],
  id: string,
  patch: Partial<Item>,
): Item[] {
  return withChanged(list, id, (item) => {
    const next = patched(item, patch);
    return next === item ? item : { ...next, updatedAt: now() };
  });
}

function now(): string {
  return new Date().toISOString();
}
