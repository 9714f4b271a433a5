import type { StyleContext } from "../../common/direct/request.ts";
import type { ConversionLook } from "../../common/production-look.ts";
import { messageOf } from "../../common/result.ts";
import { styleSlug } from "../../common/slugs.ts";
import { getStyleBible, type ProductionLookCache, readLookCache } from "../stills/style-bible.ts";
import type { Run } from "./engine.ts";

/** The look in which a take is filmed. */
export interface SceneLook {
  isAnimation: boolean;
  /** Names the folders of the cast's headshots in this look. */
  slug: string;
  /** The style bible, or the few words that the user has for the look where there is none. */
  bible: string;
  bibleHash?: string;
  /** As the cast's headshots are brought into it. */
  conversion: ConversionLook;
  /** As the planners are told it. */
  forPlanners: StyleContext;
}

/** Settles the look of a take, and has its style bible written where there is none yet. */
export async function prepareLook(run: Run): Promise<SceneLook> {
  const { film, request } = run;
  const style = request.styleContext ?? {};
  const isAnimation = style.contentMode === "animation";
  const styleMode = isAnimation ? "animation" : "live-action";
  const slug = styleSlug(style.directingStyle || style.animationStyle, styleMode, style.filmStock);
  const words =
    style.personalStyle || style.animationStyle || style.directingStyle || style.filmStock || usualLook;
  console.log(`[director] ━━━ PRODUCTION LOOK RESOLUTION ━━━ ${slug} (${styleMode}) in ${film ?? "(none)"}`);

  const references = referencesOf(run, style);
  let bible = words;
  let bibleHash: string | undefined;
  if (film && words !== usualLook) {
    try {
      const refPaths = Object.values(references);
      const question = { slug, prose: words, styleMode, refPaths };
      ({ bible, hash: bibleHash } = await getStyleBible(run.studio, film, question));
    } catch (error) {
      console.warn("[director] Style expansion failed (using short label as fallback):", messageOf(error));
      run.warn("Style expansion failed — used the short style label; the look may be weaker than intended.");
    }
  }

  return {
    isAnimation,
    slug,
    bible,
    bibleHash,
    conversion: {
      styleName: slug,
      styleMode,
      styleDescription: words,
      expandedDescription: bible,
      genre: style.genre,
      dpStyle: style.dpStyle,
      filmStock: style.filmStock,
      era: style.era,
      directingStyle: style.directingStyle || (isAnimation ? style.animationStyle : undefined),
      customDescription: style.personalStyle,
      ...references,
    },
    forPlanners: {
      ...style,
      expandedDescription: bible,
      ...(isAnimation ? { animationStyle: bible } : { directingStyle: bible }),
      ...references,
    },
  };
}

/** Of a film for which no look was chosen. There is nothing in it to write out. */
const usualLook = "cinematic film style";

/** The pictures that show the look. A request that names none is about those that the film has: without them the film
 *  would have another bible from the next take on. */
function referencesOf({ studio, film }: Run, style: StyleContext): References {
  const named = [style.styleRef1, style.styleRef2, style.styleRef3, style.styleRef4];
  const known: ProductionLookCache = film ? readLookCache(studio, film) : {};
  const pictures = named.some(Boolean)
    ? named
    : [known.style_ref1_path, known.style_ref2_path, known.style_ref3_path, known.style_ref4_path];
  return Object.fromEntries(
    pictures.flatMap((picture, i) => (picture ? [[`styleRef${i + 1}Path`, picture]] : [])),
  );
}

type References = Pick<ConversionLook, "styleRef1Path" | "styleRef2Path" | "styleRef3Path" | "styleRef4Path">;
