import {
  type ActorAuditionRecord,
  type ActorRecord,
  type ActorWardrobeRecord,
  type AuditionRecord,
  type CastAssignment,
  dropPlaceholderActors,
} from "../../common/cast.ts";
import { newCastId, uniqueTime } from "../../common/identifiers.ts";
import { bridge } from "../bridge.ts";
import { readLocal, writeLocal } from "../local-storage.ts";
import { fireWindowEvent } from "../window-events.ts";
import { type ActorCompleteness, completenessOf } from "./actor-completeness.ts";
import { passesFilter } from "./actor-filter.ts";
import { reviveActors, reviveAuditions } from "./cast-dates.ts";
import { createStore } from "./create-store.ts";
import { holdSends, sendToFilm } from "./film.ts";
import { patched, steadyLists, storedAlike, takeOver, withChanged, without } from "./records.ts";

/** The user's actors, who of them plays what in the open film, and its auditions. */
export interface CastStore {
  /** The library. No change of film ever empties it. */
  actors: Actor[];
  selectedActorId: string | null;
  activeTab: string;
  sourceFilter: "all" | "my-actors" | "preloaded";
  favoritesOnly: boolean;
  searchQuery: string;
  genderFilter: string;
  ageFilter: "all" | "18-25" | "26-35" | "36-50" | "50+";
  /** The actor builder is open. */
  isCreating: boolean;
  /** One for each character's name. */
  castAssignments: CastAssignment[];
  auditions: Audition[];

  setSelectedActor(id: string | null): void;
  setActiveTab(tab: string): void;
  setSourceFilter(filter: CastStore["sourceFilter"]): void;
  setFavoritesOnly(favoritesOnly: boolean): void;
  setSearchQuery(query: string): void;
  setGenderFilter(gender: string): void;
  setAgeFilter(filter: CastStore["ageFilter"]): void;
  getFilteredActors(): Actor[];
  startCreating(): void;
  cancelCreating(): void;

  /** Those that make an actor answer its id and select it; a copy of nobody answers an empty one. */
  createActor(fields: Partial<Actor>): string;
  /** Takes a finished record as it is. */
  addActorDirect(actor: Actor): void;
  /** For the user to go on with: starts without wardrobes. */
  cloneActorToMyActors(id: string): string;
  duplicateActor(id: string): string;
  updateActor(id: string, patch: Partial<Actor>, changeDescription: string): void;
  toggleFavorite(id: string): void;
  deleteActor(id: string): void;
  addWardrobeToActor(actorId: string, wardrobe: Omit<ActorWardrobeRecord, "id">): void;
  updateActorWardrobe(actorId: string, wardrobeId: string, patch: Partial<ActorWardrobeRecord>): void;
  deleteActorWardrobe(actorId: string, wardrobeId: string): void;
  getActorWardrobes(actorId: string): ActorWardrobeRecord[];
  addActorAuditionRecord(actorId: string, audition: ActorAuditionRecord): void;
  getActorCompleteness(id: string): ActorCompleteness;
  /** Adds actors that came from disk and that the library lacks; its own are never replaced. */
  addMissingActors(actors: ActorRecord<string | Date>[]): void;

  assignActorToCharacter(characterName: string, actorId: string): void;
  uncastCharacter(characterName: string): void;
  syncCharactersFromScript(names: string[]): void;
  setAutoCast(characterName: string, autoCast: boolean): void;
  getCastAssignment(characterName: string): CastAssignment | undefined;
  getCastingStats(): { total: number; cast: number };
  addCallbackActor(characterName: string, actorId: string): void;
  removeCallbackActor(characterName: string, actorId: string): void;

  /** Answers the new audition's id. */
  addAudition(audition: Omit<Audition, "id">): string;
  removeAudition(id: string): void;
  getAuditionsForScene(sceneNumber: number): Audition[];

  /** Another film is open. Without arguments nobody is cast yet. */
  setCasting(assignments?: CastAssignment[], auditions?: AuditionRecord<string | Date>[]): void;
}

export type Actor = ActorRecord<Date>;
export type Audition = AuditionRecord<Date>;

const storageKey = "cast-store-v2";

/** Told with every save: an actor that the store merely lacks is not taken for a deleted one. */
const deletedActorIds = new Set<string>();

export const useCastStore = createStore<CastStore>((set, get) => {
  const steadyActors = steadyLists<Actor>();
  const steadyAuditions = steadyLists<Audition>();

  const changeActor = (id: string, change: (actor: Actor) => Actor) =>
    set(({ actors }) => ({ actors: withChanged(actors, id, change) }));

  function addAndSelect(actor: Actor): string {
    set(({ actors }) => ({
      actors: [...without(actors, actor.id), actor],
      selectedActorId: actor.id,
      sourceFilter: "my-actors",
    }));
    return actor.id;
  }

  function copyActor(id: string, suffix: string, changes: Partial<Actor>): string {
    const actor = get().actors.find((each) => each.id === id);
    if (!actor) return "";
    return addAndSelect({
      ...actor,
      name: `${actor.name} (${suffix})`,
      versions: [],
      ...changes,
      ...newActor(),
    });
  }

  function changeWardrobes(
    actorId: string,
    change: (wardrobes: ActorWardrobeRecord[]) => ActorWardrobeRecord[],
  ) {
    changeActor(actorId, (actor) => patched(actor, { wardrobes: change(actor.wardrobes ?? []) }));
    saveCastNow();
  }

  const changeAssignment = (
    characterName: string,
    patch: (assignment: CastAssignment) => Partial<CastAssignment>,
  ) =>
    set(({ castAssignments }) => ({
      castAssignments: takeOver(
        castAssignments,
        castAssignments.map((each) =>
          each.characterName === characterName ? patched(each, patch(each)) : each,
        ),
      ),
    }));

  return {
    actors: rememberedActors(),
    selectedActorId: null,
    activeTab: "my-actors",
    sourceFilter: "all",
    favoritesOnly: false,
    searchQuery: "",
    genderFilter: "all",
    ageFilter: "all",
    isCreating: false,
    castAssignments: [],
    auditions: [],

    setSelectedActor: (selectedActorId) => set({ selectedActorId }),
    setActiveTab: (activeTab) => set({ activeTab, selectedActorId: null }),
    setSourceFilter: (sourceFilter) => set({ sourceFilter }),
    setFavoritesOnly: (favoritesOnly) => set({ favoritesOnly }),
    setSearchQuery: (searchQuery) => set({ searchQuery }),
    setGenderFilter: (genderFilter) => set({ genderFilter }),
    setAgeFilter: (ageFilter) => set({ ageFilter }),
    getFilteredActors: () =>
      steadyActors(
        "filtered",
        get().actors.filter((actor) => passesFilter(actor, get())),
      ),
    startCreating: () => set({ isCreating: true, selectedActorId: null }),
    cancelCreating: () => set({ isCreating: false }),

    createActor(fields) {
      const id = addAndSelect({ name: "", ...fields, wardrobes: [], ...newActor() });
      set({ isCreating: false });
      saveCastNow();
      return id;
    },
    addActorDirect(actor) {
      addAndSelect(actor);
      set({ isCreating: false });
      saveCastNow();
    },
    cloneActorToMyActors(id) {
      const copy = copyActor(id, "Copy", { wardrobes: [] });
      saveCastNow();
      return copy;
    },
    duplicateActor: (id) => copyActor(id, "Duplicate", {}),
    updateActor(id, patch, changeDescription) {
      changeActor(id, (actor) => {
        const now = new Date();
        const versions = actor.versions ?? [];
        const version = {
          id: `version-${uniqueTime()}`,
          versionNumber: versions.length + 1,
          changeDescription,
          timestamp: now,
          snapshotData: differences(actor, patch),
        };
        return { ...patched(actor, patch), modifiedAt: now, versions: [...versions, version] };
      });
      saveCastNow();
    },
    toggleFavorite: (id) => changeActor(id, (actor) => ({ ...actor, isFavorite: !actor.isFavorite })),
    deleteActor(id) {
      deletedActorIds.add(id);
      set(({ actors, selectedActorId }) => ({
        actors: without(actors, id),
        selectedActorId: selectedActorId === id ? null : selectedActorId,
      }));
      saveCastNow();
    },
    addWardrobeToActor: (actorId, wardrobe) =>
      changeWardrobes(actorId, (wardrobes) => [...wardrobes, { ...wardrobe, id: newCastId("wardrobe") }]),
    updateActorWardrobe: (actorId, wardrobeId, patch) =>
      changeWardrobes(actorId, (wardrobes) =>
        withChanged(wardrobes, wardrobeId, (wardrobe) => patched(wardrobe, patch)),
      ),
    deleteActorWardrobe: (actorId, wardrobeId) =>
      changeWardrobes(actorId, (wardrobes) => without(wardrobes, wardrobeId)),
    getActorWardrobes: (actorId) =>
      get().actors.find((actor) => actor.id === actorId)?.wardrobes ?? noWardrobes,
    addActorAuditionRecord(actorId, audition) {
      changeActor(actorId, (actor) => ({
        ...actor,
        actorAuditions: [...(actor.actorAuditions ?? []), audition],
      }));
      saveCastNow();
    },
    getActorCompleteness: (id) => completenessOf(get().actors.find((actor) => actor.id === id)),
    addMissingActors: (found) =>
      set(({ actors }) => {
        const known = new Set([...deletedActorIds, ...actors.map((actor) => actor.id)]);
        const missing = found.filter((actor) => !known.has(actor.id));
        return missing.length > 0 ? { actors: [...actors, ...reviveActors(missing)] } : {};
      }),

    assignActorToCharacter(characterName, actorId) {
      if (get().getCastAssignment(characterName)) changeAssignment(characterName, () => ({ actorId }));
      else set({ castAssignments: [...get().castAssignments, { ...uncast(characterName), actorId }] });
      fireWindowEvent("actor_assigned_to_role", { characterName, actorId });
    },
    uncastCharacter: (characterName) => changeAssignment(characterName, () => ({ actorId: null })),
    syncCharactersFromScript: (names) =>
      set(({ castAssignments }) => {
        const kept = castAssignments.filter(({ characterName }) => names.includes(characterName));
        const castNames = new Set(kept.map(({ characterName }) => characterName));
        const added = [...new Set(names)].filter((name) => !castNames.has(name)).map(uncast);
        return { castAssignments: takeOver(castAssignments, [...kept, ...added]) };
      }),
    setAutoCast: (characterName, autoCast) => changeAssignment(characterName, () => ({ autoCast })),
    getCastAssignment: (characterName) =>
      get().castAssignments.find((assignment) => assignment.characterName === characterName),
    getCastingStats() {
      const { castAssignments } = get();
      return {
        total: castAssignments.length,
        cast: castAssignments.filter(({ actorId }) => actorId !== null).length,
      };
    },
    addCallbackActor: (characterName, actorId) =>
      changeAssignment(characterName, ({ callbackActorIds = [] }) => ({
        callbackActorIds: [...new Set([...callbackActorIds, actorId])],
      })),
    removeCallbackActor: (characterName, actorId) =>
      changeAssignment(characterName, ({ callbackActorIds = [] }) => ({
        callbackActorIds: callbackActorIds.filter((id) => id !== actorId),
      })),

    addAudition(fields) {
      const audition = { ...fields, id: newCastId("audition", 5) };
      const actorIds = new Set(audition.roleAssignments?.map(({ actorId }) => actorId));
      set(({ auditions, actors }) => ({
        auditions: [...auditions, audition],
        actors: takeOver(
          actors,
          actors.map((actor) =>
            actorIds.has(actor.id) ? { ...actor, auditions: [...(actor.auditions ?? []), audition] } : actor,
          ),
        ),
      }));
      return audition.id;
    },
    removeAudition: (id) =>
      set(({ auditions, actors }) => ({
        auditions: without(auditions, id),
        actors: takeOver(
          actors,
          actors.map((actor) =>
            actor.auditions?.some((audition) => audition.id === id)
              ? { ...actor, auditions: without(actor.auditions, id) }
              : actor,
          ),
        ),
      })),
    getAuditionsForScene: (sceneNumber) =>
      steadyAuditions(
        sceneNumber,
        get().auditions.filter((audition) => audition.sceneNumber === sceneNumber),
      ),

    setCasting: (castAssignments = [], auditions = []) =>
      set({ castAssignments, auditions: reviveAuditions(auditions) }),
  };
});

useCastStore.subscribe(({ actors }, earlier) => {
  if (actors !== earlier.actors) writeLocal(storageKey, JSON.stringify(actors));
});

function newActor() {
  return {
    id: `actor-custom-${uniqueTime()}`,
    source: "custom" as const,
    projectsUsed: 0,
    scenesUsed: 0,
    createdAt: new Date(),
  };
}

function uncast(characterName: string): CastAssignment {
  return { characterName, actorId: null, callbackActorIds: [] };
}

/** What an edit changes, as texts to be read later. */
function differences(actor: Actor, patch: Partial<Actor>) {
  const asText = (value: unknown) => (typeof value === "object" ? JSON.stringify(value) : String(value));
  return (Object.keys(patch) as (keyof Actor)[])
    .filter((field) => !storedAlike(actor[field], patch[field]))
    .map((field) => ({
      field,
      oldValue: asText(actor[field] ?? ""),
      newValue: asText(patch[field] ?? ""),
    }));
}

const noWardrobes: ActorWardrobeRecord[] = [];

function rememberedActors(): Actor[] {
  try {
    return reviveActors(dropPlaceholderActors(JSON.parse(readLocal(storageKey) ?? "[]")));
  } catch {
    return [];
  }
}

/** Writes the library and the open film's casting to disk at once. */
export function saveCastNow(): void {
  sendToFilm("actorSaveCast", () => {
    const { actors, castAssignments, auditions } = useCastStore.getState();
    return {
      castActors: actors,
      castAssignments,
      castAuditions: auditions,
      deletedActorIds: [...deletedActorIds],
    };
  });
}

/** A save brings the window's own copy of each actor, which may be older than the library's: none goes before that
 *  was read. */
const releaseCast = holdSends("actorSaveCast");

/** Reads the library on disk into the store. What was to be saved meanwhile goes to disk then; that holds for a
 *  library that can't be read as well, for the main process sets a damaged one aside. */
export async function loadActorLibrary(): Promise<void> {
  const answer = await bridge()
    ?.actorsLoadGlobal()
    .catch(() => null);
  useCastStore.getState().addMissingActors(dropPlaceholderActors(answer?.actors ?? []));
  releaseCast();
}
