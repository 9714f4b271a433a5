import type { DirectorRequest } from "../../common/direct/request.ts";
import { rolesOfSingle, singleOn } from "./coverage-single.ts";

/** The director's notes for a take. An engine that knows nothing of coverage hears from them whom the take shows. */
export function directionOf(request: DirectorRequest): string | undefined {
  const { directorNotes } = request;
  const seen = rolesOfSingle(request)[0] ?? singleOn(request);
  if (!seen) return directorNotes;
  const framing =
    `Film this take as a single on ${seen}: every shot is a close-up or an over-the-shoulder shot on ${seen}. ` +
    "Everybody else is heard, but no other face is ever seen.";
  return [framing, directorNotes].filter(Boolean).join(" ");
}
