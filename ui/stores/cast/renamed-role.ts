import type { CastAssignment } from "../../../common/cast.ts";
import { takeOver } from "../../../common/records.ts";
import type { CastStore } from "../cast.ts";
import type { Audition } from "./auditions.ts";

type Cast = Pick<CastStore, "castAssignments" | "auditions" | "actors">;

/** All that goes by the name of a role, after it got another one. */
export function withRoleRenamed(
  { castAssignments, auditions, actors }: Cast,
  from: string,
  to: string,
): Cast {
  const isNamed = (name: string, one = "") => one.trim().toUpperCase() === name.trim().toUpperCase();
  const renamed = (list: Audition[]) =>
    takeOver(
      list,
      list.map((audition) => {
        const { roleAssignments = [] } = audition;
        if (!roleAssignments.some(({ roleName }) => isNamed(from, roleName))) return audition;
        return {
          ...audition,
          roleAssignments: roleAssignments.map((role) =>
            isNamed(from, role.roleName) ? { ...role, roleName: to } : role,
          ),
        };
      }),
    );

  const former = castAssignments.find(({ characterName }) => isNamed(from, characterName));
  const present = castAssignments.find(({ characterName }) => isNamed(to, characterName));
  // Whoever was tested remembers it too. Other films may have a role of that name.
  const own = new Set(auditions.map(({ id }) => id));
  return {
    castAssignments: castAssignments.flatMap((role) => {
      if (role === (present ?? former)) return { ...joined(former, present), characterName: to };
      return role === former ? [] : role;
    }),
    auditions: renamed(auditions),
    actors: takeOver(
      actors,
      actors.map((actor) =>
        actor.auditions?.some(({ id }) => own.has(id))
          ? { ...actor, auditions: renamed(actor.auditions) }
          : actor,
      ),
    ),
  };
}

/** What the present role has goes first. */
function joined(former?: CastAssignment, present?: CastAssignment): Omit<CastAssignment, "characterName"> {
  const callbacks = [present, former].flatMap((role) => role?.callbackActorIds ?? []);
  return {
    ...former,
    ...present,
    actorId: present?.actorId ?? former?.actorId ?? null,
    callbackActorIds: [...new Set(callbacks)],
  };
}
