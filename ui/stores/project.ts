import type { ProjectSettings } from "../../common/project.ts";
import { createStore } from "./create-store.ts";
import { followOpenFilm } from "./film.ts";
import { type ContinuitySlice, continuitySlice } from "./project/continuity.ts";
import { type FilmSlice, filmSlice } from "./project/film.ts";
import { type LayoutSlice, layoutSlice } from "./project/layout.ts";
import { type LookSlice, lookSlice } from "./project/look.ts";
import { sendToFilm } from "./send-to-film.ts";

export type { CurrentProject } from "./project/film.ts";
export type { AppMode } from "./project/layout.ts";

/** The open film: its identity, its look, and what is fixed about each scene. */
export interface ProjectStore extends FilmSlice, LayoutSlice, LookSlice, ContinuitySlice {}

export const useProjectStore = createStore<ProjectStore>((...store) => ({
  ...filmSlice(...store),
  ...layoutSlice(...store),
  ...lookSlice(...store),
  ...continuitySlice(...store),
}));

followOpenFilm(() => useProjectStore.getState().currentProject);

/** The look of the film as it is stored: the settings, and what stands beside them in the store. */
export function filmSettings(): ProjectSettings {
  const { currentProject, contentMode, animationStyleId, customAnimationStyle, selectedVideoModel } =
    useProjectStore.getState();
  return {
    ...currentProject?.settings,
    contentMode,
    animationStyleId,
    customAnimationStyle,
    selectedVideoModel,
  };
}

/** Writes the look of the film to disk at once. */
export function saveStylesNow(): void {
  sendToFilm("saveStylesImmediately", filmSettings);
}
