import type { StyleContext } from "../../common/direct/request.ts";
import type { Studio } from "../studio.ts";
import { askedLook } from "./asked-look.ts";
import { lookNameIn } from "./cast-looks.ts";
import { lookOfNow } from "./picture-notes.ts";
import { isDrawn } from "./prompt-rules.ts";
import { lookInWords, readProductionLook } from "./style-bible.ts";

export interface LookToPaint {
  words: string;
  /** Names the folders of the cast's headshots in this look. */
  styleName?: string;
  isDrawn: boolean;
}

/** The look of a picture of the cast. The film's record has that of its last take: what was chosen since, or before the
 *  first one, is only known to whoever asks for the picture. */
export function lookToPaint(studio: Studio, film: string, chosen?: StyleContext): LookToPaint {
  const last = readProductionLook(studio, film);
  if (!chosen) return { words: lookInWords(last), styleName: last?.styleName, isDrawn: isDrawn(film, last) };
  const { styleMode, words } = askedLook(studio, film, chosen);
  return {
    words: last && isLookOfLastTake(studio, film, chosen) ? lookInWords(last) : words,
    styleName: lookNameIn(studio, film, chosen),
    isDrawn: styleMode === "animation",
  };
}

/** Whether the film's record has the words of a look. */
export function isLookOfLastTake(studio: Studio, film: string, chosen: StyleContext): boolean {
  return lookOfNow(studio, film, { look: chosen }).bibleHash === lookOfNow(studio, film).bibleHash;
}
