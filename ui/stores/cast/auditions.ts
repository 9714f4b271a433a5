import type { StateCreator } from "zustand";
import type { AuditionRecord } from "../../../common/cast.ts";
import { newCastId } from "../../../common/identifiers.ts";
import { steadyLists, takeOver, without } from "../../../common/records.ts";
import type { CastStore } from "../cast.ts";

/** The open film's auditions. */
export interface AuditionsSlice {
  auditions: Audition[];
  /** Answers the new audition's id. */
  addAudition(audition: Omit<Audition, "id">): string;
  removeAudition(id: string): void;
  getAuditionsForScene(sceneNumber: number): Audition[];
}

export type Audition = AuditionRecord<Date>;

export const auditionsSlice: StateCreator<CastStore, [], [], AuditionsSlice> = (set, get) => {
  const steadyAuditions = steadyLists<Audition>();
  return {
    auditions: [],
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
  };
};
