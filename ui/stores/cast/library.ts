import type { StateCreator } from "zustand";
import type {
  ActorAuditionRecord,
  ActorRecord,
  ActorWardrobeRecord,
  CastSave,
} from "../../../common/cast.ts";
import { newCastId, uniqueTime } from "../../../common/identifiers.ts";
import { patched, steadyLists, storedAlike, withChanged, without } from "../../../common/records.ts";
import { type ActorCompleteness, completenessOf } from "../actor-completeness.ts";
import { passesFilter } from "../actor-filter.ts";
import type { CastStore } from "../cast.ts";
import { reviveActors } from "../cast-dates.ts";
import { sendToFilm } from "../send-to-film.ts";

/** The user's actors. No change of film ever empties their library. */
export interface LibrarySlice {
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
  setSelectedActor(id: string | null): void;
  setActiveTab(tab: string): void;
  setSourceFilter(filter: LibrarySlice["sourceFilter"]): void;
  setFavoritesOnly(favoritesOnly: boolean): void;
  setSearchQuery(query: string): void;
  setGenderFilter(gender: string): void;
  setAgeFilter(filter: LibrarySlice["ageFilter"]): void;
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
}

export type Actor = ActorRecord<Date>;

/** Told with every save: an actor that the store merely lacks is not taken for a deleted one. */
const deletedActorIds = new Set<string>();

export const librarySlice: StateCreator<CastStore, [], [], LibrarySlice> = (set, get) => {
  const save = () => sendToFilm("actorSaveCast", () => castToSave(get()));
  const steadyActors = steadyLists<Actor>();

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
    save();
  }

  return {
    // `loadActorLibrary` brings them.
    actors: [],
    selectedActorId: null,
    activeTab: "my-actors",
    sourceFilter: "all",
    favoritesOnly: false,
    searchQuery: "",
    genderFilter: "all",
    ageFilter: "all",
    isCreating: false,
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
      save();
      return id;
    },
    addActorDirect(actor) {
      addAndSelect(actor);
      set({ isCreating: false });
      save();
    },
    cloneActorToMyActors(id) {
      const copy = copyActor(id, "Copy", { wardrobes: [] });
      save();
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
      save();
    },
    toggleFavorite: (id) => changeActor(id, (actor) => ({ ...actor, isFavorite: !actor.isFavorite })),
    deleteActor(id) {
      deletedActorIds.add(id);
      set(({ actors, selectedActorId }) => ({
        actors: without(actors, id),
        selectedActorId: selectedActorId === id ? null : selectedActorId,
      }));
      save();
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
        actorAuditions: [...without(actor.actorAuditions ?? [], audition.id), audition],
      }));
      save();
    },
    getActorCompleteness: (id) => completenessOf(get().actors.find((actor) => actor.id === id)),
    addMissingActors: (found) =>
      set(({ actors }) => {
        const known = new Set([...deletedActorIds, ...actors.map((actor) => actor.id)]);
        const missing = found.filter((actor) => !known.has(actor.id));
        return missing.length > 0 ? { actors: [...actors, ...reviveActors(missing)] } : {};
      }),
  };
};

function newActor() {
  return {
    id: `actor-custom-${uniqueTime()}`,
    source: "custom" as const,
    projectsUsed: 0,
    scenesUsed: 0,
    createdAt: new Date(),
  };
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

/** What a save of the cast carries: the library, and the open film's casting. */
export function castToSave({ actors, castAssignments, auditions }: CastStore): CastSave {
  return {
    castActors: actors,
    castAssignments,
    castAuditions: auditions,
    deletedActorIds: [...deletedActorIds],
  };
}
