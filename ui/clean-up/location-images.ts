import { sceneKey, sceneNumberOf } from "../../common/continuity.ts";
import { locationOfScene } from "../../common/direct/scene-place.ts";
import { plainPath } from "../../common/local-path.ts";
import { countMentions } from "../film/mentions.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import type { CleanUpItem, FilmMedia } from "./item.ts";
import { picturesOf } from "./scene-pictures.ts";

/** A scene's own picture of its location often is the location's as well, and then other scenes show it, too. */
export function locationImagesOf(film: FilmMedia): CleanUpItem[] {
  return picturesOf(film, (key, { locationImagePath: path, locationDescription }) => [
    {
      id: "location",
      path,
      label: "Location reference image",
      remark: locationDescription?.slice(0, 60),
      isShared: () => countMentions(path!) > (placeWithoutOtherScenes(key, path!) ? 2 : 1),
      remove() {
        const place = placeWithoutOtherScenes(key, path!);
        if (place) useProductionStore.getState().updateLocation(place.id, { canonicalRenderPath: undefined });
        useProjectStore.getState().setSceneContinuity(key, {
          locationImagePath: null,
          clearedLocationImagePath: path!,
          // A scene without a picture of its own shows that of its location.
          ...(placeShowing(key, path!) && { skipLocationImage: true }),
        });
      },
    },
  ]);
}

/** The scene's location, when the picture stands for it. */
function placeShowing(key: string, path: string) {
  const { scenes, locations } = useProductionStore.getState();
  const scene = scenes.find(({ number }) => number === sceneNumberOf(key));
  const place = locationOfScene(locations, scene);
  return plainPath(place?.canonicalRenderPath ?? "") === plainPath(path) ? place : undefined;
}

/** The same, when no other scene shows the picture for want of one of its own. */
function placeWithoutOtherScenes(key: string, path: string) {
  const place = placeShowing(key, path);
  const { sceneContinuity } = useProjectStore.getState();
  const { scenes, locations } = useProductionStore.getState();
  const isNeeded = scenes.some((scene) => {
    const { number } = scene;
    const { locationImagePath, skipLocationImage } = sceneContinuity[sceneKey(number)] ?? {};
    const isHere = number !== sceneNumberOf(key) && locationOfScene(locations, scene) === place;
    return isHere && !locationImagePath && !skipLocationImage;
  });
  return isNeeded ? undefined : place;
}
