import { useCastStore } from "../../stores/cast.ts";
import type { PictureOrder } from "../../stores/direct-run.ts";
import { useProductionStore } from "../../stores/production.ts";
import {
  applyCastLook,
  changeLooks,
  changeScene,
  locationOf,
  pinOpeningFrame,
  sceneInFilm,
} from "./scene-changes.ts";

/** A picture that was ordered for a scene takes its place there. */
export function takeInPicture(
  { shows, sceneNumber, characterId = "", actorId = null }: PictureOrder,
  path: string,
): void {
  if (shows === "opening frame") pinOpeningFrame(sceneNumber, path);
  else if (shows === "look") {
    // Who plays the role by now keeps the look that was chosen meanwhile.
    if (actorId === whoPlays(characterId)) applyCastLook(sceneNumber, { characterId, actorId }, path);
  }
  // It counts once it was accepted.
  else if (shows === "body shot")
    changeLooks(sceneNumber, { [actorId ?? characterId]: { bodyShot: path, approved: false } });
  else {
    const fields = { locationImagePath: path, skipLocationImage: false };
    changeScene(sceneNumber, fields, sceneInFilm(sceneNumber)?.location);
    const location = locationOf(sceneNumber);
    if (location) useProductionStore.getState().updateLocation(location.id, { canonicalRenderPath: path });
  }
}

function whoPlays(characterId: string): string | null {
  const character = useProductionStore.getState().getCharacterById(characterId);
  return (character && useCastStore.getState().whoPlays(character.name)?.id) ?? null;
}
