import { plainPath } from "../kit/local-url.ts";
import { useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTakesStore } from "../stores/takes.ts";

/** How many places of the film and of the actor library show a picture. How a take was once made does not count: the
 *  take keeps its own look. */
export function countMentions(path: string): number {
  const picture = plainPath(path);
  let count = 0;
  function visit(value: unknown): void {
    if (typeof value === "string") {
      if (plainPath(value) === picture) count++;
    } else if (value && typeof value === "object") {
      for (const [field, inner] of Object.entries(value)) if (!remarks.has(field)) visit(inner);
    }
  }
  const { currentProject, keyScene, lookbookFrames, sceneContinuity, productionLookResults } =
    useProjectStore.getState();
  const { characters, locations, scenes, actors: earlierActors } = useProductionStore.getState();
  visit([currentProject?.settings, keyScene, lookbookFrames, sceneContinuity, productionLookResults]);
  visit([characters, locations, scenes, earlierActors, useCastStore.getState().actors]);
  visit(useTakesStore.getState().takes.map(({ metadata }) => metadata.thumbnailPath));
  return count;
}

/** What is remembered about a picture does not show it. */
const remarks = new Set([
  "openingFrameDescription",
  "bodyShotDescribedPath",
  "clearedLocationImagePath",
  "removedFramePaths",
]);
