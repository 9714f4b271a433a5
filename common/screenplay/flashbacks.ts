import type { ScriptBlock } from "./blocks.ts";
import { backInPresent, beginsFlashback, endsFlashback, tellsFlashback } from "./times.ts";

/** What the line above a heading says of its scene, by where the heading begins: true where a flashback begins there, false
 *  where one is over. Where an end is told, all scenes until then are in the flashback, else the first alone. */
export function flashbacksIn(script: readonly ScriptBlock[]): Map<number, boolean> {
  const told = new Map<number, boolean>();
  let inside: number[] | undefined;
  let above: boolean | undefined;
  for (const { type, text, pos } of script) {
    if (type === "scene_heading") {
      if (above === false) for (const scene of inside ?? []) told.set(scene, true);
      if (above !== undefined) {
        told.set(pos, above);
        inside = above ? [] : undefined;
      } else if (backInPresent.test(text) || tellsFlashback(text.toUpperCase())) inside = undefined;
      else inside?.push(pos);
      above = undefined;
    } else if (endsFlashback.test(text)) above = false;
    else if (beginsFlashback.test(text)) above = true;
    // "END FLASHBACK." and "CUT TO:".
    else if (text.trim() && type !== "transition") above = undefined;
  }
  return told;
}
