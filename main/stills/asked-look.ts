import type { StyleContext } from "../../common/direct/request.ts";
import { unsetAnimation } from "../../common/direct/style-text.ts";
import type { ConversionLook } from "../../common/production-look.ts";
import type { Studio } from "../studio.ts";
import { type ProductionLookCache, readLookCache } from "./style-bible.ts";

/** A look as it was chosen for a take, before anybody has written it out. */
export interface AskedLook {
  styleMode: "animation" | "live-action";
  /** In the film-maker's own few words. */
  words: string;
  /** Nothing was chosen, so there is nothing to write out. */
  isUsual: boolean;
  references: References;
}

type References = Pick<ConversionLook, "styleRef1Path" | "styleRef2Path" | "styleRef3Path" | "styleRef4Path">;

export function askedLook(studio: Studio, film: string | null, style: StyleContext): AskedLook {
  const { directingStyle, animationStyle, personalStyle, filmStock, contentMode } = style;
  const styleMode = contentMode === "animation" ? "animation" : "live-action";
  const words = personalStyle || animationStyle || directingStyle || filmStock;
  return {
    styleMode,
    words: words || (styleMode === "animation" ? unsetAnimation : "cinematic film style"),
    isUsual: !words,
    references: referencesOf(studio, film, style),
  };
}

/** The pictures that show the look. A request that names none is about those that the film has: without them the film
 *  would have another bible from the next take on. */
function referencesOf(studio: Studio, film: string | null, style: StyleContext): References {
  const named = [style.styleRef1, style.styleRef2, style.styleRef3, style.styleRef4];
  const known: ProductionLookCache = film ? readLookCache(studio, film) : {};
  const pictures = named.some(Boolean)
    ? named
    : [known.style_ref1_path, known.style_ref2_path, known.style_ref3_path, known.style_ref4_path];
  return Object.fromEntries(
    pictures.flatMap((picture, i) => (picture ? [[`styleRef${i + 1}Path`, picture]] : [])),
  );
}
