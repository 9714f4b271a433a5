import type { StyleContext } from "../../common/direct/request.ts";
import type { ConversionLook } from "../../common/production-look.ts";
import { messageOf } from "../../common/result.ts";
import { googleAiKey } from "../services/gemini/client.ts";
import { askedLook } from "../stills/asked-look.ts";
import { lookNameIn } from "../stills/cast-looks.ts";
import { getStyleBible } from "../stills/style-bible.ts";
import { endIfInVain, type Run } from "./engine.ts";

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
  const { styleMode, words, isUsual, references } = askedLook(run.studio, film, style);
  const slug = lookNameIn(run.studio, film, style);
  const isAnimation = styleMode === "animation";
  console.log(`[director] ━━━ PRODUCTION LOOK RESOLUTION ━━━ ${slug} (${styleMode}) in ${film ?? "(none)"}`);

  let bible = words;
  let bibleHash: string | undefined;
  if (film && !isUsual) {
    try {
      const refPaths = Object.values(references);
      const question = { slug, prose: words, styleMode, refPaths };
      ({ bible, hash: bibleHash } = await getStyleBible(run.studio, film, question));
    } catch (error) {
      if (!googleAiKey(run.studio.env)) throw error;
      endIfInVain(error);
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
