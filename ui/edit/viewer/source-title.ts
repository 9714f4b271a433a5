/*
 * Looks an id up among the takes first and the imported videos second, so a take wins if both know
 * it. A take is named by scene and number, a video by its own name, and an unknown id gives
 * undefined.
 */
import { sceneName } from "../../../common/screenplay/scene-numbers.ts";
import { useImportedMediaStore } from "../../stores/imported-media.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useTakesStore } from "../../stores/takes.ts";

/** What a monitor calls the take or the video that it shows. */
export function useSourceTitle(id: string | null | undefined): string | undefined {
  const take = useTakesStore((state) => (id ? state.getTakeById(id) : undefined));
  const video = useImportedMediaStore((state) => (id ? state.getVideoById(id) : null));
  const scenes = useProductionStore((state) => state.scenes);
  if (!take) return video?.name;
  return `${sceneName(scenes, take.sceneNumber, take.metadata.sceneHeading)} · Take ${take.takeNumber}`;
}
