import type { DialogueLine } from "../../common/direct/dialogue.ts";
import type { DirectorRequest } from "../../common/direct/request.ts";
import { nameOfRole, namesOfRoles } from "../../common/screenplay/names.ts";

/** The actor whose side of the scene a take is for; nobody where it shows the whole scene. */
export function singleOn({ coverageTake, coverageActorNames }: DirectorRequest): string | undefined {
  if (coverageTake === "single-actor1") return coverageActorNames?.actor1;
  return coverageTake === "single-actor2" ? coverageActorNames?.actor2 : undefined;
}

/** The two singles of a coverage, as far as they differ from its master. */
export function singlesOf({ coverageMode }: DirectorRequest): Partial<DirectorRequest>[] {
  if (!coverageMode?.enabled) return [];
  const coverageActorNames = { actor1: coverageMode.actor1Name, actor2: coverageMode.actor2Name };
  return (["single-actor1", "single-actor2"] as const).map((coverageTake) => ({
    ...{ coverageTake, coverageActorNames },
  }));
}

/** The roles that such a take shows: most actors play one. */
export function rolesOfSingle(request: DirectorRequest): string[] {
  const single = singleOn(request);
  return namesOfRoles(request.actors?.filter(({ actorName }) => actorName === single));
}

/** Whoever such a take shows says nobody else's lines. */
export function withHeardLines(request: DirectorRequest, lines: DialogueLine[]): DialogueLine[] {
  const seen = rolesOfSingle(request);
  const isSeen = (line: DialogueLine) => seen.length === 0 || seen.includes(nameOfRole(line));
  return lines.map((line) => (isSeen(line) ? line : { ...line, isVoiceOver: true }));
}
