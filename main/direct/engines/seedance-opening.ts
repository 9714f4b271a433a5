import { videoModelPolicy } from "../../../common/direct/engines.ts";
import { frameToFilm } from "../../../common/direct/first-picture.ts";
import { messageOf } from "../../../common/result.ts";
import { nameOfRole } from "../../../common/screenplay/names.ts";
import { isOnDisk } from "../../media/media-files.ts";
import type { OpeningFrameRequest } from "../../stills/opening-frame.ts";
import { whatWasSeen } from "../../stills/picture-notes.ts";
import { nameOf } from "../cast-into-look.ts";
import { composeFrame } from "../compose-frame.ts";
import { singleOn } from "../coverage-single.ts";
import { endIfInVain, UserError } from "../engine.ts";
import { chosenPicture, frameRequest } from "../first-frame.ts";
import type { ReadyMember } from "../prepare-scene.ts";
import { type KnownScene, rolesOfLaterScenes, type SceneFacts } from "../scene-facts.ts";
import { findPlace, knownPlace } from "../scene-place.ts";

/** The picture that a scene starts from: the user's, else the cast in the scene's place, large enough to be known by, else
 *  any that the scene had before. */
export async function openingFrameOf(facts: SceneFacts, cast: ReadyMember[]): Promise<string | null> {
  const { preselectedAnchorPath, isPickupShot } = facts.request;
  // Its frame is what a pickup shot is about.
  if (isPickupShot) return isOnDisk(preselectedAnchorPath) ? preselectedAnchorPath : null;
  const frame = chosenPicture(facts) ?? (await composed(facts, cast)) ?? formerFrame(facts);
  // A drawn cast is also known by pictures of its own.
  if (frame || facts.look.isAnimation || !facts.film || inGroupFrame(facts, cast).length === 0) return frame;
  throw new UserError(
    "The opening frame could not be painted, and without it strangers would play the scene. Nothing was filmed. Choose an opening frame, then try again.",
  );
}

/** Any that the scene had before, where nobody can be put into a new one. */
export function formerFrame({ request, chosen }: KnownScene): string | null {
  if (singleOn(request) || chosen.skipOpeningFrame) return null;
  return [request.preselectedAnchorPath, frameToFilm(chosen)?.imagePath].find(isOnDisk) ?? null;
}

async function composed(facts: SceneFacts, cast: ReadyMember[]): Promise<string | null> {
  const { run } = facts;
  const framed = inGroupFrame(facts, cast);
  if (!run.film || framed.length === 0) return null;
  const plate = knownPlace(facts).picture ?? (await findPlace(facts)).plate?.path;
  if (!plate) return null;
  try {
    run.report("preparing");
    const locationDescription = knownPlace(facts).words || whatWasSeen(plate);
    return await composeFrame(facts, { ...groupFrame(facts, framed, plate), locationDescription });
  } catch (error) {
    endIfInVain(error);
    console.warn("[seedance] Fresh anchor composition failed —", messageOf(error));
    return null;
  }
}

/** Those of the cast who have a picture and are there when the scene opens. */
export function inGroupFrame<Member extends ReadyMember>(scene: KnownScene, cast: Member[]): Member[] {
  const single = cast.filter((member) => nameOf(member) === singleOn(scene.request));
  const later = rolesOfLaterScenes(scene);
  return (single.length > 0 ? single : cast).filter((member) => {
    const name = nameOfRole(member);
    return (
      isOnDisk(member.picture) &&
      (scene.stored.openingPresence?.[name]?.presentAtOpen ?? !later.includes(name))
    );
  });
}

export function groupFrame(
  scene: KnownScene,
  framed: ReadyMember[],
  locationPlatePath: string,
): OpeningFrameRequest {
  const people = framed.map((member) => ({ ...member, face: member.picture }));
  return {
    ...frameRequest(scene, locationPlatePath, people, scene.stored.openingPresence ?? {}),
    targetAspectRatio: scene.request.styleContext?.aspectRatio,
    anchorFraming: videoModelPolicy("seedance-2.0").anchorPolicy.defaultFraming,
  };
}
