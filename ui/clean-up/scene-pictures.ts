import { type SceneContinuityRecord, sceneNumberOf } from "../../common/continuity.ts";
import { plainPath } from "../../common/local-path.ts";
import { sceneName } from "../../common/screenplay/scene-numbers.ts";
import { countMentions } from "../film/mentions.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import type { CleanUpItem, FilmMedia } from "./item.ts";

export function openingFramesOf(film: FilmMedia): CleanUpItem[] {
  return picturesOf(film, (key, { anchorFrames = [], activeAnchorFrameId }) =>
    anchorFrames.map(({ id, imagePath }) => {
      const isActive = id === activeAnchorFrameId;
      return {
        id,
        path: imagePath,
        label: isActive ? "Active opening frame" : "Unused opening frame",
        remark: isActive ? "★ Currently selected" : undefined,
        remove(isShared) {
          const { removeAnchorFrame, getSceneContinuity, setSceneContinuity } = useProjectStore.getState();
          removeAnchorFrame(key, id);
          if (!isShared) return;
          const removedBefore = getSceneContinuity(key)?.removedFramePaths ?? [];
          setSceneContinuity(key, { removedFramePaths: [...removedBefore, plainPath(imagePath)] });
        },
      };
    }),
  );
}

/** Those of the storyboard that each opening frame uses. */
export function storyboardFramesOf(film: FilmMedia): CleanUpItem[] {
  return picturesOf(film, (key, { anchorFrames = [] }) =>
    anchorFrames.flatMap(({ id, storyboards, activeStoryboardIndex }) => {
      const frames = storyboards?.[activeStoryboardIndex ?? 0]?.frames ?? [];
      return frames.map(({ imagePath, scriptBeat, description }, position) => {
        // Positions change as frames go, and the choice of the others must not move with them.
        const before = frames.slice(0, position).filter((frame) => frame.imagePath === imagePath);
        return {
          id: [id, imagePath, before.length].join("::"),
          path: imagePath,
          label: scriptBeat || `Frame ${position + 1}`,
          remark: description?.slice(0, 60),
          remove: () => useProjectStore.getState().removeStoryboardFrame(key, position, id),
        };
      });
    }),
  );
}

export function wardrobeShotsOf(film: FilmMedia): CleanUpItem[] {
  const { scenes } = useProductionStore.getState();
  // A role that nobody plays yet stands there itself.
  const names = new Map([...film.characters, ...film.actors].map(({ id, name }) => [id, name]));
  return picturesOf(film, (key, { characters = {} }) =>
    Object.entries(characters).map(([id, look]) => ({
      id,
      path: look?.bodyShot,
      label: names.get(id) || `Actor ${id.slice(0, 8)}…`,
      remark: sceneName(scenes, sceneNumberOf(key) ?? 0),
      remove() {
        const look = { bodyShot: undefined, approved: false };
        useProjectStore.getState().setSceneContinuity(key, { characters: { [id]: look } });
      },
    })),
  );
}

/** What differs from one kind of picture to the next. */
type PictureOfScene = Omit<CleanUpItem, "path" | "sceneNumber" | "isShared"> & {
  path: string | null | undefined;
  isShared?: CleanUpItem["isShared"];
};

export function picturesOf(
  { sceneContinuity }: FilmMedia,
  find: (key: string, scene: SceneContinuityRecord) => PictureOfScene[],
): CleanUpItem[] {
  return Object.entries(sceneContinuity).flatMap(([key, scene]) =>
    find(key, scene ?? {}).flatMap(({ path, ...picture }) =>
      path
        ? {
            isShared: () => countMentions(path) > 1,
            ...picture,
            path,
            id: `${key}::${picture.id}`,
            sceneNumber: sceneNumberOf(key) ?? 0,
          }
        : [],
    ),
  );
}
