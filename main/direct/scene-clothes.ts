import path from "node:path";
import { looksOfRole } from "../../common/continuity.ts";
import type { DirectorCastMember } from "../../common/direct/request.ts";
import { clothesIn, newestScreenTest } from "../stills/picture-notes.ts";
import { defaultWardrobe, deriveWardrobe, describeSlotImage } from "../stills/scene-texts.ts";
import { nameOf } from "./cast-into-look.ts";
import type { ReadyMember } from "./prepare-scene.ts";
import type { SceneFacts } from "./scene-facts.ts";

export interface ShownMember {
  /** The picture that the user approved for the scene. */
  look: string | null;
  face: string;
}

/** What somebody wears: as it is written for the scene, else as in earlier takes of it, else as it fits the scene. Empty
 *  only in a film that was never saved. */
export async function wardrobeOf(
  facts: SceneFacts,
  member: ReadyMember,
  { look, face }: ShownMember,
): Promise<string> {
  const { stored, lastAnswers } = facts;
  const { studio, film } = facts.run;
  const name = member.characterName.trim().toUpperCase();
  const written = member.wardrobeDescription.trim();
  const wornBefore = lastAnswers.characterWardrobe?.[name]?.trim();
  const worn = stored.castLearnedFrom && wornBefore;
  if (written) return written;
  // A screen test was painted from these words, so they say more about the clothes than it shows.
  if (worn && (!look || isScreenTest(look))) return worn;

  if (look || !film) return (look && (await clothesSeenIn(facts, member, look))) || worn || "";

  const { sceneNumber, sceneHeading, sceneActionText } = facts;
  const test = newestScreenTest(studio, film, {
    sceneNumber,
    actorName: nameOf(member),
    // Who plays two roles wears two costumes.
    characterName: member.characterName,
    styleName: facts.look.slug,
    facePath: face,
  });
  const { physicalDescription, characterName } = member;
  const wardrobe = await deriveWardrobe(studio, film, {
    ...{ sceneHeading, sceneActionText, characterName, physicalDescription },
    wornBefore: wornBefore || (test && (await clothesSeenIn(facts, member, test))) || undefined,
  });
  // What stands for no answer at all must not become the costume for good.
  if (wardrobe !== defaultWardrobe) facts.learned.characterWardrobe[name] = wardrobe;
  return wardrobe;
}

/** The cast in the clothes of earlier takes, where none are written for the scene. */
export function dressed<Member extends DirectorCastMember>({ stored }: SceneFacts, cast: Member[]): Member[] {
  return cast.map((member) => {
    const { wardrobeDescription: written, characterName } = member;
    const worn = stored.characterWardrobe?.[characterName.trim().toUpperCase()];
    return written.trim() || !worn ? member : { ...member, wardrobeDescription: worn };
  });
}

export function isScreenTest(picture: string): boolean {
  return picture.split(path.sep).includes("ScreenTests");
}

async function clothesSeenIn(
  { run, chosen, stored, learned }: SceneFacts,
  member: ReadyMember,
  picture: string,
): Promise<string> {
  const looks = [...looksOfRole(chosen, member), ...looksOfRole(stored, member)];
  const described = looks.find(({ bodyShotDescribedPath }) => bodyShotDescribedPath === picture);
  const known = described?.bodyShotDescription?.trim() || clothesIn(picture);
  if (known || !run.film) return known ?? "";
  const { textTwin } = await describeSlotImage(run.studio, picture, "look");
  if (textTwin) learned.bodyShots[picture] = textTwin;
  return textTwin;
}
