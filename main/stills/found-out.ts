import {
  blankScene,
  type CastLearnedFrom,
  type SceneContinuityRecord,
  sceneKey,
} from "../../common/continuity.ts";
import { type FoundOut, withFoundOut } from "../../common/direct/learned-cast.ts";
import { messageOf } from "../../common/result.ts";
import { broadcastToWindows } from "../handlers.ts";
import { changeScene } from "../storage/film-change.ts";
import type { Studio } from "../studio.ts";

/** Writes down what was found out about a scene's people, and tells the window. Whoever films or paints the scene next goes
 *  by it. `change` adds what else there is. */
export function rememberFoundOut(
  studio: Studio,
  film: string,
  sceneNumber: number,
  found: FoundOut,
  from: Omit<CastLearnedFrom, "learnedAt">,
  change = (scene: SceneContinuityRecord) => scene,
): void {
  const learnedFrom = { ...from, learnedAt: new Date(studio.clock.now()).toISOString() };
  try {
    const scene = changeScene(studio, film, sceneNumber, (scene = blankScene) =>
      change(withFoundOut(scene, found, learnedFrom)),
    );
    const about = { projectPath: film, sceneNumber, sceneKey: sceneKey(sceneNumber) };
    broadcastToWindows(studio, "scene:learned", { ...about, scene });
    const names = Object.keys(found.characterWardrobe).concat(
      Object.keys(found.openingPresence ?? {}).map((name) => `${name} (presence)`),
    );
    console.log(`[director/kling] Kept for the next take: ${names.join(", ")}`);
  } catch (error) {
    console.warn("[director/kling] wardrobe/presence cache write failed:", messageOf(error));
  }
}
