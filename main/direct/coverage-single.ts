import type { DialogueLine } from "../../common/direct/dialogue.ts";
import type { DirectorRequest } from "../../common/direct/request.ts";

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

/** The roles of such a take: the one that it shows, and the one that is only heard. */
export function rolesOfSingle(request: DirectorRequest): { seen: string; heard?: string } | undefined {
  const { coverageActorNames, actors = [] } = request;
  const single = singleOn(request);
  const roleOf = (name: string) => actors.find(({ actorName }) => actorName === name)?.characterName ?? name;
  const other = Object.values(coverageActorNames ?? {}).find((name) => name !== single);
  return single ? { seen: roleOf(single), heard: other && roleOf(other) } : undefined;
}

/** Nobody whom such a take shows says the lines of the other one. */
export function withHeardLines(request: DirectorRequest, lines: DialogueLine[]): DialogueLine[] {
  const plain = (name?: string) => name?.trim().toUpperCase();
  const heard = plain(rolesOfSingle(request)?.heard);
  return lines.map((line) =>
    heard && plain(line.characterName) === heard ? { ...line, isVoiceOver: true } : line,
  );
}
