import type { CoverageTake, DirectorRequest } from "../../common/direct/request.ts";
import { broadcastToWindows } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { filmTake, type TakePlace } from "./run.ts";

/** Films a scene three times, as a whole and on each of two actors, so that the edit can cut between them. A take that
 *  fails does not keep the others from being filmed. */
export async function filmCoverage(
  studio: Studio,
  request: DirectorRequest,
  place: TakePlace,
): Promise<void> {
  const { actor1Name = "", actor2Name = "" } = request.coverageMode ?? {};
  const about = { projectPath: place.film, sceneNumber: request.sceneNumber };
  const takes: { coverageTake: CoverageTake; takeLabel: string }[] = [
    { coverageTake: "master", takeLabel: "Master" },
    { coverageTake: "single-actor1", takeLabel: `Single — ${actor1Name}` },
    { coverageTake: "single-actor2", takeLabel: `Single — ${actor2Name}` },
  ];
  for (const [currentIndex, take] of takes.entries()) {
    const { coverageTake, takeLabel } = take;
    console.log(`[coverage] Take ${currentIndex + 1} of ${takes.length}: ${takeLabel}`);
    broadcastToWindows(studio, "coverage:progress", {
      ...about,
      ...{ currentTake: coverageTake, currentIndex, totalTakes: takes.length, takeLabel },
      ...{ actor1Name, actor2Name },
    });
    const isMaster = coverageTake === "master";
    const ofTake: DirectorRequest = {
      ...structuredClone(request),
      ...take,
      coverageActorNames: { actor1: actor1Name, actor2: actor2Name },
      isCoverageRun: true,
      isLastCoverageTake: currentIndex === takes.length - 1,
    };
    // A saved plan is that of the master, and would be filmed three times.
    if (!isMaster) delete ofTake.precomputedPlan;
    await filmTake(studio, ofTake, place);
  }
  broadcastToWindows(studio, "coverage:complete", { ...about, actor1Name, actor2Name });
}
