import { getLookPreset, lookPresets } from "../../common/looks/look-presets.ts";
import type { ProjectSettings } from "../../common/project.ts";
import { aspectRatioTiles, usualAspectRatio } from "./aspect-ratios.ts";

export interface FilmSummary {
  format: string;
  style?: string;
  aspect?: string;
  personalStyle?: string;
}

/** What was chosen for the film so far, in a few words. */
export function summarizeFilm(film: ProjectSettings): FilmSummary {
  const isAnimation = film.contentMode === "animation";
  const frame = aspectRatioTiles.find(({ id }) => id === (film.aspectRatio || usualAspectRatio));
  return {
    format: isAnimation ? "Animation" : "Live action",
    // The look comes first, as it does when a scene is filmed.
    style: chosenLook(film) || (isAnimation && animationStyle(film)) || undefined,
    aspect: frame && `${frame.label} · ${frame.sublabel}`,
    personalStyle: film.personalDirectingStyle?.trim() || undefined,
  };
}

function animationStyle({ animationStyleId, customAnimationStyle }: ProjectSettings): string | undefined {
  const preset = getLookPreset(animationStyleId);
  return preset?.contentMode === "animation" ? preset.name : customAnimationStyle?.trim();
}

/** What was chosen in Look & Feel. A look of the other format says nothing about this one. */
export function chosenLook({ lookStyle, lookStyleCustom, contentMode }: ProjectSettings): string | undefined {
  if (lookStyle === "custom") return lookStyleCustom?.trim() || undefined;
  const mode = contentMode ?? "live-action";
  return lookPresets.find((preset) => preset.id === lookStyle && preset.contentMode === mode)?.name;
}
