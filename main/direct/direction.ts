import type { DirectorRequest } from "../../common/direct/request.ts";
import { singleOn } from "./coverage-single.ts";

/** The director's notes for a take. An engine that knows nothing of coverage hears from them whom the take shows. */
export function directionOf(request: DirectorRequest): string | undefined {
  const { directorNotes, coverageActorNames, actors = [] } = request;
  const single = singleOn(request);
  if (!single) return directorNotes;
  const [seen, heard] = [
    single,
    ...Object.values(coverageActorNames ?? {}).filter((name) => name !== single),
  ].map((name) => actors.find(({ actorName }) => actorName === name)?.characterName ?? name);
  const framing =
    `Film this take as a single on ${seen}: every shot is a close-up or an over-the-shoulder shot on ${seen}. ` +
    `${heard} is heard, but the face of ${heard} is never seen.`;
  return [framing, directorNotes].filter(Boolean).join(" ");
}
