import type { ScenePlanningInput } from "./planning-input.ts";

/** How many clips a scene becomes on an engine that films it as a chain. The script decides before the user's shot
 *  list, and that before the length that the user wants; without any of them it is the amount of text. */
export function deriveSegmentCount({
  sceneText,
  shotDescriptions = [],
  scriptShots = [],
  maxChunks = 0,
}: Pick<ScenePlanningInput, "sceneText" | "shotDescriptions" | "scriptShots" | "maxChunks">): number {
  const most = maxChunks >= 1 ? maxChunks : Number.POSITIVE_INFINITY;
  if (scriptShots.length > 0) {
    return because(scriptShots.length, "one for each SHOT of the script");
  }
  if (shotDescriptions.length > 0) {
    return because(
      Math.min(shotDescriptions.length, most),
      `${shotDescriptions.length} shots in the shot list`,
    );
  }
  if (maxChunks >= 1) return because(maxChunks, "chunks set for the scene");

  const lines = sceneText.split("\n").filter((line) => line.trim().length > 3 && !untimed.test(line.trim()));
  const count = 1 + [8, 22, 45].filter((most) => lines.length > most).length;
  because(count, `${lines.length} timed lines`);
  console.log("[scene-planner]   (≤8 lines=1 seg, ≤22=2 segs, ≤45=3 segs, 46+=4 segs)");
  console.log("[scene-planner]   More script lines, a shot list or a longer duration give more segments");
  return count;
}

/** Elements that take no time on the screen. */
const untimed = /^(?:(?:EXT\/)?INT\.|(?:INT\/)?EXT\.|I\/E\.|\[(?:GENERAL|TRANSITION|SHOT|DIRECTION):)/i;

function because(count: number, reason: string): number {
  console.log(`[scene-planner] ${count} segment(s): ${reason}`);
  return count;
}
