import type { CoverageActors, CoverageTake } from "../../../common/direct/request.ts";

/** What the planner is told ahead of everything else when a take belongs to one side of the conversation. */
export function coveragePreface(take: CoverageTake = "master", actors?: CoverageActors): string {
  if (take === "master" || !actors) return "";
  const [seen, heard] =
    take === "single-actor1" ? [actors.actor1, actors.actor2] : [actors.actor2, actors.actor1];
  return `━━ COVERAGE: SINGLE ON ${seen.toUpperCase()} ━━
This take films one side of the conversation. The editor has the other side already and will cut between them.
- Every shot makes ${seen} its main subject: a tight single, a close-up, or an over-the-shoulder shot on ${seen}, past ${heard}.
- ${heard} is heard in the dialogue, but seen only in part: the shoulder at the edge of an over-the-shoulder frame, never the face. Everybody else is only heard.
- While others speak, stay on ${seen} listening. This rule goes before the one that the speaker is on camera.

`;
}
