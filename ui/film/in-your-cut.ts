import { allClips } from "../stores/timeline/sequences.ts";
import { useTimelineStore } from "../stores/timeline.ts";

/** What to say before takes go that a clip plays, in any sequence; empty when none does. Sounds may go: a clip names
 *  their file. */
export function wordsAboutCut(ids: readonly string[]): string {
  const played = new Set(
    useTimelineStore.getState().sequences.flatMap((each) => allClips(each).map(({ sourceId }) => sourceId)),
  );
  const count = ids.filter((id) => played.has(id)).length;
  if (count === 0) return "";
  if (ids.length === 1) return "It is in your cut.";
  if (count === ids.length) return "All of them are in your cut.";
  return count === 1 ? "One of them is in your cut." : `${count} of them are in your cut.`;
}
