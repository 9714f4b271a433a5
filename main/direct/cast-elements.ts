import path from "node:path";
import { messageOf } from "../../common/result.ts";
import { slugifyName } from "../../common/slugs.ts";
import { isOnDisk } from "../media/media-files.ts";
import type { KlingElement } from "../services/kling/elements.ts";
import { lookFolder } from "../stills/cast-looks.ts";
import { generateCloseupHeadshot } from "../stills/convert-cast.ts";
import { faceIn, locationTag, newestScreenTest, writeNote } from "../stills/picture-notes.ts";
import { generateScreenTestImage } from "../stills/screen-test.ts";
import { nameOf } from "./cast-into-look.ts";
import { endWhenOffline } from "./engine.ts";
import { looksOnDisk } from "./looks-on-disk.ts";
import type { ReadyMember } from "./prepare-scene.ts";
import { isScreenTest, type ShownMember, wardrobeOf } from "./scene-clothes.ts";
import type { SceneFacts } from "./scene-facts.ts";
import { type ScenePlace, sendPicture } from "./scene-place.ts";

/** One of the cast as the video model is shown them. */
export interface CastElement extends Required<KlingElement> {
  /** In capitals. */
  characterName: string;
  wardrobe: string;
  /** The local picture of their face, for the opening frame. */
  face: string;
}

/** Shows a member of the cast from the front, and as they stand in the scene's place in its clothes. Null for one of whom
 *  there is no picture. */
export async function castElement(
  facts: SceneFacts,
  place: ScenePlace,
  member: ReadyMember,
): Promise<CastElement | null> {
  const { run } = facts;
  const { characterName } = member;
  try {
    const look = chosenLook(facts, member);
    const face = look ?? (await faceOf(facts, member));
    if (!face) return null;
    const frontal = await sendPicture(run, face);

    const wardrobe = await wardrobeOf(facts, member, { look, face });
    if (look && !isPaintedHere(facts, look)) {
      run.warn(
        `${characterName}'s look is a user-supplied image that wasn't style-processed — it may not match the film's production look.`,
      );
    }
    const inPlace = await pictureInPlace(facts, place, member, { look, face, wardrobe });
    const further =
      inPlace === face ? frontal : inPlace ? await sendPicture(run, inPlace).catch(() => null) : null;
    if (!further) {
      run.warn(
        `${characterName} has no in-location composite — using the headshot alone; identity may drift across shots.`,
      );
    }
    return {
      characterName: characterName.trim().toUpperCase(),
      imageUrl: frontal.url,
      frontalUrl: frontal.url,
      refUrls: [further?.url ?? frontal.url],
      wardrobe,
      face,
    };
  } catch (error) {
    endWhenOffline(error);
    console.warn(`[cascade] No element for ${characterName}:`, messageOf(error));
    run.warn(
      `Couldn't load a reference image for ${nameOf(member)} — their identity may drift across shots.`,
    );
    return null;
  }
}

/** The picture that the user approved for this scene. */
function chosenLook({ chosen }: SceneFacts, member: ReadyMember): string | null {
  return looksOnDisk(chosen, member).find(({ approved }) => approved)?.bodyShot ?? null;
}

/** The face large, in the film's look. It is painted once for each actor and look. */
async function faceOf({ run, look }: SceneFacts, member: ReadyMember): Promise<string | null> {
  const { headshotPath, physicalDescription, picture } = member;
  if (!isOnDisk(headshotPath)) return picture;
  // A drawn character is never shown by a photo.
  const otherwise = look.isAnimation ? picture : headshotPath;
  if (!run.film) return otherwise;
  const folder = lookFolder(
    run.studio.folders,
    run.film,
    slugifyName(nameOf(member), member.actorId),
    look.slug,
  );
  const closeup = path.join(folder, "headshot-closeup.png");
  if (isOnDisk(closeup) && faceIn(closeup) === faceIn(headshotPath)) return closeup;
  try {
    run.report("preparing");
    await generateCloseupHeadshot(run.studio, {
      headshotPath,
      projectPath: run.film,
      outputPath: closeup,
      physicalDescription,
      isAnimation: look.isAnimation,
    });
    writeNote(closeup, { actorName: nameOf(member), face: faceIn(headshotPath) });
    return closeup;
  } catch (error) {
    endWhenOffline(error);
    console.warn(`[director/kling] No close-up of ${nameOf(member)}:`, messageOf(error));
    const instead = look.isAnimation ? "their styled headshot" : "the raw headshot";
    run.warn(
      `Couldn't style ${nameOf(member)}'s close-up face anchor — used ${instead} (face may be slightly off-grade).`,
    );
    return otherwise;
  }
}

/** How they stand in the scene: the approved picture, else the screen test of earlier takes, else a new one. */
async function pictureInPlace(
  { run, look: { slug }, sceneNumber, sceneHeading, sceneActionText, aspect }: SceneFacts,
  { plate, description }: ScenePlace,
  member: ReadyMember,
  { look, face, wardrobe }: ShownMember & { wardrobe: string },
): Promise<string | null> {
  const { studio, film } = run;
  const { characterName, physicalDescription } = member;
  const locationImagePath = plate?.path ?? null;
  const isElsewhere = look && isScreenTest(look) && !look.includes(`__${locationTag(locationImagePath)}__`);
  if (look && !isElsewhere) return look;
  if (!film) {
    if (look) {
      run.warn(
        `${characterName}'s look may not match this scene's location (no headshot available to refresh it).`,
      );
    }
    return look;
  }

  const actorName = nameOf(member);
  const wanted = { sceneNumber, actorName, styleName: slug, facePath: face, wardrobe };
  const test = newestScreenTest(studio, film, { ...wanted, locationImagePath });
  if (test) return test;
  if (look || newestScreenTest(studio, film, wanted)) {
    run.warn(
      `${characterName}'s saved look was shot in a different location — refreshed it for this scene's location.`,
    );
  }
  try {
    run.report("preparing");
    return await generateScreenTestImage(studio, film, {
      ...{ sceneNumber, sceneHeading, sceneActionText, actorName, characterName, physicalDescription },
      headshotPath: face,
      wardrobeDescription: wardrobe,
      locationDescription: description || sceneHeading,
      locationImagePath,
      targetAspectRatio: aspect,
      naturalPose: true,
    });
  } catch (error) {
    endWhenOffline(error);
    console.warn(`[cascade] No screen test of ${characterName}:`, messageOf(error));
    run.warn(
      `Couldn't place ${characterName} inside the location — identity ref is headshot-only, so wardrobe/background may drift.`,
    );
    return null;
  }
}

function isPaintedHere({ stored }: SceneFacts, picture: string): boolean {
  const wasOrdered = stored.arrivedPictures?.includes(picture);
  return wasOrdered || isScreenTest(picture) || picture.split(path.sep).includes("Wardrobe");
}
