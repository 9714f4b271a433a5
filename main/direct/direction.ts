import type { DirectorRequest } from "../../common/direct/request.ts";
import { rolesOfSingle } from "./coverage-single.ts";

/** The director's notes for a take. An engine that knows nothing of coverage hears from them whom the take shows. */
export function directionOf(request: DirectorRequest): string | undefined {
  const { directorNotes } = request;
  const roles = rolesOfSingle(request);
  if (!roles) return directorNotes;
  const { seen, heard } = roles;
  const framing =
    `Film this take as a single on ${seen}: every shot is a close-up or an over-the-shoulder shot on ${seen}. ` +
    `${heard} is heard, but the face of ${heard} is never seen.`;
  return [framing, directorNotes].filter(Boolean).join(" ");
}
