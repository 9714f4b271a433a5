import type { ScriptBlock } from "./blocks.ts";

/** The words by which scripts lead into the past, or into a dream, and out of it. */
const memory = "FLASH[ -]?BACK|DREAM|RÜCKBLENDE";
const present = [
  "((BACK|RETURN) TO )?(THE )?PRESENT( DAY| TIME)?|BACK TO SCENE|GEGENWART",
  `(END( OF)?|FIN( DU| DEL)?|FINE|ENDE( DER)?) (${memory})( SEQUENCE)?`,
].join("|");
const over = `${present}|(?<!FLASH[ -])BACK TO|(${memory})( \\w+)* (ENDS?|ENDE|OVER)`;

/** Behind the name of a place: a DREAM CAFE is none, and nor are FLASHLIGHTS and a SOUVENIR SHOP. */
const inPast = new RegExp(
  String.raw`(${memory}|FLASH(FORWARD)?)S?\b|(SOUVENIR|RÊVE)(?! ?\p{L})|GER[Iİ]YE DÖNÜŞ|회상|回想|闪回|閃回`,
  "iu",
);
/** "- PRESENT DAY" or "(BACK TO PRESENT)", which is no part of the place or the time. */
export const backInPresent = new RegExp(
  String.raw`(?<![-–—(,/.])[-–—(,/.]+\s*(${present})(?! ?\p{L})(\)|\.$)?`,
  "iu",
);

export function isMarkedFlashback(heading: string): boolean {
  const [, ...told] = heading.split(/ - |\(/);
  return told.some((words) => inPast.test(words));
}

/** "FLASHBACK:", "BEGIN FLASHBACK" and "FLASHBACK - 1985" in a line of their own, in capitals. */
const beginsFlashback =
  /^\W*((BEGIN|START|CUT TO|DISSOLVE TO|FADE TO)\W+)?(FLASH[ -]?BACK|DREAM SEQUENCE|RÜCKBLENDE)(?!\w)\P{Ll}*$/u;
/** "END FLASHBACK.", "CUT TO: PRESENT DAY" or "BACK TO:". */
const endsFlashback = new RegExp(String.raw`^\W*((SMASH|FLASH|CUT|DISSOLVE|FADE|TO)\W+)*(${over})\W*$`, "iu");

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
      } else if (backInPresent.test(text) || isMarkedFlashback(text)) inside = undefined;
      else inside?.push(pos);
      above = undefined;
    } else if (endsFlashback.test(text)) above = false;
    else if (beginsFlashback.test(text)) above = true;
    // "END FLASHBACK." and "CUT TO:".
    else if (text.trim() && type !== "transition") above = undefined;
  }
  return told;
}
