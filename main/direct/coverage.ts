import type { CoverageTake, DirectorRequest } from "../../common/direct/request.ts";
import { takeTurns } from "../../common/take-turns.ts";
import { broadcastToWindows } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { filmTake, orderTake, type TakePlace } from "./run.ts";

/** Films a scene three times, as a whole and on each of two actors, so that the edit can cut between them. All three are
 *  ordered at once and filmed in turn. One that fails does not keep the others from being filmed, and one that is on its
 *  way already is not filmed again. */
export function filmCoverage(studio: Studio, request: DirectorRequest, place: TakePlace): void {
  const { actor1Name = "", actor2Name = "" } = request.coverageMode ?? {};
  const about = { projectPath: place.film, sceneNumber: request.sceneNumber };
  const takes: { coverageTake: CoverageTake; takeLabel: string }[] = [
    { coverageTake: "master", takeLabel: "Master" },
    { coverageTake: "single-actor1", takeLabel: `Single — ${actor1Name}` },
    { coverageTake: "single-actor2", takeLabel: `Single — ${actor2Name}` },
  ];
  const inTurn = takeTurns();
  for (const [currentIndex, take] of takes.entries()) {
    const { coverageTake, takeLabel } = take;
    const isLastCoverageTake = currentIndex === takes.length - 1;
    const coverage = {
      ...about,
      ...{ currentTake: coverageTake, currentIndex, totalTakes: takes.length, takeLabel },
      ...{ actor1Name, actor2Name },
    };
    const ofTake: DirectorRequest = {
      ...structuredClone(request),
      ...take,
      coverageActorNames: { actor1: actor1Name, actor2: actor2Name },
      isCoverageRun: true,
      isLastCoverageTake,
    };
    // A saved plan is that of the master, and would be filmed three times.
    if (currentIndex > 0) delete ofTake.precomputedPlan;
    const film = async () => {
      console.log(`[coverage] Take ${currentIndex + 1} of ${takes.length}: ${takeLabel}`);
      broadcastToWindows(studio, "coverage:progress", coverage);
      const answer = await filmTake(studio, ofTake, place);
      if (isLastCoverageTake)
        broadcastToWindows(studio, "coverage:complete", { ...about, actor1Name, actor2Name });
      return answer;
    };
    void orderTake(studio, ofTake, () => inTurn(film), coverage);
  }
}
