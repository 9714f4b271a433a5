import { wholeClauses, wholeWordsOf } from "../../../common/cut-text.ts";
import type { StyleContext } from "../../../common/direct/request.ts";
import { unsetAnimation } from "../../../common/direct/style-text.ts";
import { asSentence, oneLine } from "../../../common/words.ts";

/** The look of a film in words, for the planners and for the engines that film their plans. */

export function isAnimated({ contentMode }: StyleContext): boolean {
  return contentMode === "animation";
}

export function styleText(style: StyleContext): string {
  const { expandedDescription, animationStyle, directingStyle, filmStock } = style;
  const texts = [expandedDescription, animationStyle, directingStyle, filmStock];
  return texts.find((text) => text?.trim())?.trim() ?? unsetStyle;
}

export const unsetStyle = "cinematic film style";

/** The words that every prompt of a segment opens with. Video models weigh the first words most, and drift towards
 *  live action without them. */
export function styleDeclaration(style: StyleContext): string {
  if (!isAnimated(style)) return styleText(style);
  return `ANIMATED — ${asSentence(styleText(style))} This video is animated, not live action. All characters and environments must be animation artwork.`;
}

/** The look in a few words, to stand before every shot. */
export function buildStyleAnchor(style: StyleContext): string {
  const personal = oneLine(style.personalStyle);
  const description = firstOf(style.expandedDescription, personal, style.directingStyle);
  if (isAnimated(style)) {
    return shortened(firstOf(style.animationStyle, personal, description, unsetAnimation), 300);
  }
  const lead = personal || description.split(/[.!?]\s/)[0];
  const look = shortened(
    [oneLine(style.dpStyle), oneLine(style.filmStock), lead].filter(Boolean).join(". "),
    240,
  );
  const anchor = [look, filmGrain].filter(Boolean).join(". ");
  return anchor.length + noGloss.length <= 320 ? anchor + noGloss : anchor;
}

/** A model makes something of half a sentence, too. */
function shortened(text: string, length: number): string {
  return wholeClauses(text, wholeWordsOf(text, length));
}

const filmGrain = "shot on real film with natural photographic grain and organic skin texture";
const noGloss = " — no digital sheen, no plastic or waxy AI gloss";

/** The film's settings as both planners read them, one a line. Cameras and film stock mean nothing to drawings. */
export function styleSettings(style: StyleContext): string[] {
  const live = !isAnimated(style);
  const settings = [
    ["Genre", style.genre],
    ["Era/Period", style.era],
    ["Film stock", live && style.filmStock],
    ["Cinematographer reference", live && style.dpStyle],
    ["Aspect ratio", style.aspectRatio],
    ["The filmmaker's own style direction", style.personalStyle && `"${style.personalStyle}"`],
  ];
  return settings.flatMap(([label, value]) => (value ? `${label}: ${value}` : []));
}

function firstOf(...texts: (string | undefined)[]): string {
  return texts.map(oneLine).find(Boolean) ?? "";
}
