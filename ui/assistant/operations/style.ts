import { styleContextFor } from "../../../common/direct/style-text.ts";
import { getLookPreset } from "../../../common/looks/look-presets.ts";
import type { ProjectSettings } from "../../../common/project.ts";
import { styleSlug } from "../../../common/slugs.ts";
import { bridge } from "../../bridge.ts";
import { type AdOperations, appBridge } from "../../stores/app-bridge.ts";
import { useCastStore } from "../../stores/cast.ts";
import { filmSettings, saveStylesNow, useProjectStore } from "../../stores/project.ts";
import { attempt, whileFilmIsOpen } from "./in-film.ts";

export const applyStyle: AdOperations["applyStyle"] = (style) =>
  attempt("Failed to apply style", () => {
    const { contentMode, animationStyleId, lookStyle, lookStyleCustom, directingStyle } = style;
    const film = useProjectStore.getState();
    if (contentMode) film.setContentMode(contentMode);
    if (animationStyleId) film.setAnimationStyle(animationStyleId);

    const { settings } = film.currentProject ?? {};
    const patch: Partial<ProjectSettings> = {
      ...(lookStyle !== undefined && { lookStyle }),
      ...(lookStyleCustom !== undefined && { lookStyleCustom }),
    };
    if (lookStyle !== undefined || lookStyleCustom !== undefined) {
      const tile = lookStyle ?? settings?.lookStyle ?? "";
      const custom = lookStyleCustom ?? settings?.lookStyleCustom ?? "";
      const words = [getLookPreset(tile)?.name, custom].filter(Boolean).join(". ") || directingStyle || "";
      patch.directingStyle = words;
      if ((contentMode || film.contentMode) === "animation" && tile) patch.animationStyle = words;
    } else if (directingStyle !== undefined) patch.directingStyle = directingStyle;

    if (Object.keys(patch).length > 0) film.updateSettings(patch);
    film.setAppMode("direct");
    saveStylesNow();
    const label =
      getLookPreset(lookStyle)?.name ||
      animationStyleId?.replaceAll("-", " ") ||
      directingStyle?.split(/[.—]/)[0]?.trim() ||
      (contentMode && (contentMode === "animation" ? "Animation" : "Live Action")) ||
      "New style";
    return { success: true, label };
  });

/** Brings the film's cast into its look, worded as ACTION words it: else the first render would do it all again. */
export const prepareProduction: AdOperations["prepareProduction"] = () =>
  attempt("Failed to prepare production", async () => {
    const { castAssignments, whoPlays } = useCastStore.getState();
    const cast = castAssignments.flatMap(({ characterName }) => whoPlays(characterName) ?? []);
    const actors = [...new Set(cast)]
      .filter((actor) => actor.headshotPath)
      .map(({ id, name, headshotPath }) => ({ id, name, headshotPath, physicalDescription: "" }));
    if (actors.length === 0) return { success: true, count: 0 };

    const style = styleContextFor("scene", filmSettings());
    const styleMode = style.contentMode ?? "live-action";
    const answer = await whileFilmIsOpen(
      bridge()!.productionLookConvertAll({
        actors,
        styleConfig: {
          styleName: styleSlug(style.directingStyle || style.animationStyle, styleMode, style.filmStock),
          styleMode,
          styleDescription:
            style.personalStyle || style.animationStyle || style.directingStyle || style.filmStock || "",
          ...{ genre: style.genre, dpStyle: style.dpStyle, filmStock: style.filmStock, era: style.era },
          directingStyle: style.directingStyle || style.animationStyle,
          customDescription: style.personalStyle,
        },
        projectPath: "",
        forceRegen: false,
      }),
    );
    if (!answer.success) return { success: false, error: answer.error || "Production prep failed" };
    const count = answer.results.filter(({ success }) => success).length;
    const problem = answer.results.find((result) => !result.success);
    return count > 0 || !problem?.error
      ? { success: true, count }
      : { success: false, count, error: problem.error };
  });

const aspectRatios = ["16:9", "2.39:1", "4:3", "1:1", "9:16"];

export const setAspectRatio: AdOperations["setAspectRatio"] = (aspectRatio) =>
  attempt("Failed to set aspect ratio", async () => {
    if (!aspectRatios.includes(aspectRatio)) {
      const error = `Invalid aspect ratio: ${aspectRatio}. Valid: ${aspectRatios.join(", ")}`;
      return { success: false, error };
    }
    useProjectStore.getState().updateSettings({ aspectRatio });
    await appBridge.saveProject?.();
    useProjectStore.getState().setAppMode("direct");
    return { success: true };
  });
