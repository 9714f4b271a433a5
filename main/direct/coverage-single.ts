import type { DirectorRequest } from "../../common/direct/request.ts";

/** The actor whose side of the scene a take is for; nobody where it shows the whole scene. */
export function singleOn({ coverageTake, coverageActorNames }: DirectorRequest): string | undefined {
  if (coverageTake === "single-actor1") return coverageActorNames?.actor1;
  return coverageTake === "single-actor2" ? coverageActorNames?.actor2 : undefined;
}
