import path from "node:path";
import { looksOfRole, type SceneCharacterLook, type SceneContinuityRecord } from "../../common/continuity.ts";
import type { DirectorCastMember } from "../../common/direct/request.ts";
import { isOnDisk } from "../media/media-files.ts";

/** The pictures that a scene has of a member, the role's own first. The headshot itself says nothing of a look. */
export function looksOnDisk(
  scene: SceneContinuityRecord | null | undefined,
  member: DirectorCastMember,
): (SceneCharacterLook & { bodyShot: string })[] {
  const { headshotPath } = member;
  return looksOfRole(scene, member).flatMap((look) => {
    const { bodyShot } = look;
    const isHeadshot = bodyShot && headshotPath && path.resolve(bodyShot) === path.resolve(headshotPath);
    return isOnDisk(bodyShot) && !isHeadshot ? { ...look, bodyShot } : [];
  });
}
