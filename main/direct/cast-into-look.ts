import type { DirectorCastMember } from "../../common/direct/request.ts";
import { slugifyName } from "../../common/slugs.ts";
import { isOnDisk } from "../media/media-files.ts";
import { findStyledHeadshot } from "../stills/cast-looks.ts";
import { convertAllActorsToLook } from "../stills/convert-cast.ts";
import type { Run } from "./engine.ts";
import type { SceneLook } from "./scene-look.ts";

/** Who a role is seen as: the actor, or the character while nobody is cast. */
export function nameOf({ actorName, characterName }: DirectorCastMember): string {
  return actorName || characterName;
}

/** A member's headshot in the film's look, made from their present face. */
export function styledHeadshotOf(run: Run, look: SceneLook, member: DirectorCastMember): string | null {
  if (!run.film) return null;
  const slug = slugifyName(nameOf(member), member.actorId);
  return findStyledHeadshot(run.studio.folders, slug, look.slug, run.film, member.headshotPath);
}

/** Makes the look the film's own, and brings those members into it who have a face and lack it. Answers the names of
 *  those who could not be. */
export async function bringIntoLook(
  run: Run,
  look: SceneLook,
  { cast, aspect }: { cast: DirectorCastMember[]; aspect: string },
): Promise<string[]> {
  if (!run.film) return [];
  const missing = cast.filter(
    (member) => isOnDisk(member.headshotPath) && !styledHeadshotOf(run, look, member),
  );
  // One actor may play two roles.
  const actors = new Map(missing.map((member) => [slugifyName(nameOf(member), member.actorId), member]));
  if (actors.size > 0) {
    console.log(`[director] ${actors.size} of the cast lack the look '${look.slug}' — converting them…`);
    run.report("preparing");
  }
  const results = await convertAllActorsToLook(run.studio, run.film, {
    actors: [...actors.values()].map((member) => ({
      id: member.actorId,
      name: nameOf(member),
      headshotPath: member.headshotPath,
      physicalDescription: member.physicalDescription,
    })),
    look: look.conversion,
    aspect,
    onProgress(current, total, name) {
      console.log(`[director] Preparing cast: ${name} (${current}/${total})`);
      run.report("preparing");
    },
  });
  return results.flatMap((result) => (result.success ? [] : result.actorName || result.actorSlug));
}
