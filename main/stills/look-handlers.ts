import type { ConvertCastRequest } from "../../bridge/contracts/stills.ts";
import { isPathSegment } from "../../common/path-segments.ts";
import { type ConversionLook, referencesOf } from "../../common/production-look.ts";
import { messageOf } from "../../common/result.ts";
import { handlers } from "../handlers.ts";
import { filmMeant, inFilmMeant } from "../storage/film-meant.ts";
import { createSnapshot } from "../storage/snapshots.ts";
import type { Studio } from "../studio.ts";
import { facesInLibrary, findStyledHeadshot, listStyleVersions, readConvertedLooks } from "./cast-looks.ts";
import { checkLookName, convertAllActorsToLook } from "./convert-cast.ts";
import { getStyleBible, readProductionLook } from "./style-bible.ts";

/** The cast in the film's look. They are about the open film unless another one is named. */
export function lookHandlers(studio: Studio) {
  /** Questions are never answered with an error, but with nothing. */
  function lookedUp<Answer>(
    projectPath: string | null | undefined,
    nothing: Answer,
    look: (film: string) => Answer,
  ) {
    try {
      const film = filmMeant(studio, projectPath);
      return film ? look(film) : nothing;
    } catch (error) {
      console.warn("[production-look]", messageOf(error));
      return nothing;
    }
  }
  const styledHeadshot = (film: string, actorSlug: string, styleName: string) =>
    findStyledHeadshot(studio.folders, actorSlug, styleName, film, facesInLibrary(studio)(actorSlug));

  return handlers({
    "production-look:convert-all": (conversion, request) =>
      inFilmMeant(studio, conversion.projectPath, async (film) => {
        const { actors, styleConfig, forceRegen, targetAspectRatio } = conversion;
        const wanted = lookIn(styleConfig);
        checkLookName(wanted);
        createSnapshot(studio, "production-look", { projectPath: film });
        const look = await withBible(studio, film, wanted);
        const results = await convertAllActorsToLook(studio, film, {
          actors,
          look,
          aspect: targetAspectRatio || styleConfig.aspectRatio || "16:9",
          force: forceRegen,
          onProgress: (current, total, actorName) =>
            request.push("production-look:progress", { current, total, actorName }),
        });
        return { success: true, results };
      }),

    "production-look:check-ready": ({ actorSlugs = [], styleName, projectPath }) =>
      lookedUp(projectPath, { ready: false, missing: actorSlugs }, (film) => {
        const missing = actorSlugs.filter((slug) => !styledHeadshot(film, slug, styleName));
        return { ready: missing.length === 0, missing };
      }),
    "production-look:get-active": (request) =>
      lookedUp(request?.projectPath, null, (film) => readProductionLook(studio, film)),
    "production-look:scan-results": (request) =>
      lookedUp(request?.projectPath, {}, (film) => readConvertedLooks(studio, film)),
    "production-look:get-styled-path": ({ actorSlug, styleName, projectPath }) =>
      lookedUp(projectPath, null, (film) => styledHeadshot(film, actorSlug, styleName)),
    "production-look:list-versions"(request) {
      const { actorSlug, styleName } = request ?? {};
      const isNamed = isPathSegment(actorSlug) && (!styleName || isPathSegment(styleName));
      if (!isNamed) return { paths: [] };
      return lookedUp(null, { paths: [] }, (film) => ({
        paths: listStyleVersions(studio, actorSlug, film, styleName),
      }));
    },
  });
}

/** The window names the references by either of two names. */
function lookIn(config: ConvertCastRequest["styleConfig"]): ConversionLook {
  const { styleRef1, styleRef2, styleRef3, styleRef4, aspectRatio, ...look } = config;
  return {
    ...look,
    styleRef1Path: look.styleRef1Path || styleRef1 || undefined,
    styleRef2Path: look.styleRef2Path || styleRef2 || undefined,
    styleRef3Path: look.styleRef3Path || styleRef3 || undefined,
    styleRef4Path: look.styleRef4Path || styleRef4 || undefined,
  };
}

/** A look that comes in a few words only is written out first. Where that fails, the few words do. */
async function withBible(studio: Studio, film: string, look: ConversionLook): Promise<ConversionLook> {
  if (look.expandedDescription || !look.styleDescription) return look;
  const prose = look.styleProse?.trim() || look.styleDescription;
  try {
    const { bible, hash } = await getStyleBible(studio, film, {
      slug: look.styleName ?? "",
      prose,
      styleMode: look.styleMode ?? "live-action",
      refPaths: referencesOf(look),
    });
    return { ...look, expandedDescription: bible, bibleHash: hash, styleProse: prose };
  } catch (error) {
    const problem = "[production-look] Style expansion failed, falling back to short label:";
    console.warn(problem, messageOf(error));
    return look;
  }
}
