import type { SceneContinuityRecord } from "../continuity.ts";
import type { LocationRecord, SceneRecord } from "../production.ts";
import { placeCalled } from "../screenplay/breakdown.ts";
import type { DirectorRequest, SceneLocation } from "./request.ts";

/** All by which the next take of a scene is given its place. */
export type PlaceQuestion = Pick<
  DirectorRequest,
  "sceneNumber" | "sceneHeading" | "sceneContinuityPacket" | "sceneLocation" | "styleContext"
>;

/** Where the next take plays, as far as it is known. */
export interface PlaceToFilm {
  /** Null where a new picture will be painted. */
  picture: string | null;
  /** The place as another scene shows it, by another light or in another room: the new picture goes by it. */
  samePlace?: string;
  /** The film-maker picked it, or brought it along. */
  isChosen: boolean;
  /** The place in the film-maker's words. */
  words: string;
}

/** The location that a scene's heading names. */
export function locationOfScene(
  locations: readonly LocationRecord[],
  scene: SceneRecord | undefined,
): LocationRecord | undefined {
  return scene?.location ? placeCalled(scene.location, locations, scene.timeOfDay) : undefined;
}

/** The place in words. A scene that has nothing of its own goes by those of its location. */
export function placeInWords(scene?: SceneContinuityRecord | null, location?: SceneLocation): string {
  const hasOwn = scene?.locationDescription || scene?.locationImagePath || scene?.clearedLocationImagePath;
  return (hasOwn ? scene.locationDescription : location?.description) ?? "";
}

/** Pictures of the place that the film-maker doesn't want: only newer ones are looked at. */
export function unwantedPlaces({
  clearedLocationImagePath,
  skipLocationImage,
  locationImagePath,
}: SceneContinuityRecord): string[] {
  return [clearedLocationImagePath, skipLocationImage && locationImagePath].flatMap((file) => file || []);
}
