import type { StateCreator } from "zustand";
import type { AuditionRecord, CastAssignment } from "../../../common/cast.ts";
import { patched, takeOver } from "../../../common/records.ts";
import { fireWindowEvent } from "../../window-events.ts";
import type { CastStore } from "../cast.ts";
import { reviveAuditions } from "../cast-dates.ts";
import type { Actor } from "./library.ts";
import { withRoleRenamed } from "./renamed-role.ts";

/** Who plays what in the open film. */
export interface CastingSlice {
  /** One for each character's name. */
  castAssignments: CastAssignment[];
  assignActorToCharacter(characterName: string, actorId: string): void;
  uncastCharacter(characterName: string): void;
  syncCharactersFromScript(names: string[]): void;
  /** Where there is a role of the new name already, the two are one now, and what that one has goes first. */
  renameRole(from: string, to: string): void;
  setAutoCast(characterName: string, autoCast: boolean): void;
  getCastAssignment(characterName: string): CastAssignment | undefined;
  getCastingStats(): { total: number; cast: number };
  addCallbackActor(characterName: string, actorId: string): void;
  removeCallbackActor(characterName: string, actorId: string): void;
  /** Another film is open. Without arguments nobody is cast yet. */
  setCasting(assignments?: CastAssignment[], auditions?: AuditionRecord<string | Date>[]): void;
  /** The actor cast in the role, if the library still has them. Every count, mark and request asks this. */
  whoPlays(characterName: string): Actor | undefined;
}

export const castingSlice: StateCreator<CastStore, [], [], CastingSlice> = (set, get) => {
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
    castAssignments: [],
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
    renameRole: (from, to) => set((cast) => withRoleRenamed(cast, from, to)),
    setAutoCast: (characterName, autoCast) => changeAssignment(characterName, () => ({ autoCast })),
    getCastAssignment: (characterName) =>
      get().castAssignments.find((assignment) => assignment.characterName === characterName),
    getCastingStats() {
      const { castAssignments, whoPlays } = get();
      return {
        total: castAssignments.length,
        cast: castAssignments.filter(({ characterName }) => whoPlays(characterName)).length,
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
    setCasting: (castAssignments = [], auditions = []) =>
      set({ castAssignments, auditions: reviveAuditions(auditions) }),
    whoPlays(characterName) {
      const actorId = get().getCastAssignment(characterName)?.actorId;
      return actorId ? get().actors.find((actor) => actor.id === actorId) : undefined;
    },
  };
};

function uncast(characterName: string): CastAssignment {
  return { characterName, actorId: null, callbackActorIds: [] };
}
