import path from "node:path";
import { sceneKey } from "../../common/continuity.ts";
import type { BesidesFilming } from "../../common/direct/besides-filming.ts";
import { firstPicture } from "../../common/direct/first-picture.ts";
import { withoutFormerCast } from "../../common/direct/learned-cast.ts";
import type { DirectorRequest } from "../../common/direct/request.ts";
import { picturesCost } from "../../common/prices.ts";
import { slugifyName } from "../../common/slugs.ts";
import { isOnDisk } from "../media/media-files.ts";
import { askedLook } from "../stills/asked-look.ts";
import { findStyledHeadshot, lookFolder } from "../stills/cast-looks.ts";
import { newestScreenTest } from "../stills/picture-notes.ts";
import { filmPart } from "../storage/film-part.ts";
import { entriesOf } from "../storage/folder-entries.ts";
import { sceneFolders } from "../storage/pictures/picture-files.ts";
import type { Studio } from "../studio.ts";
import { nameOf } from "./cast-into-look.ts";
import { singleOn } from "./coverage-single.ts";
import { knowsPresence, openingScene } from "./scene-facts.ts";
import { placeToFilm } from "./scene-place.ts";
import { seenCast } from "./seen-cast.ts";
import { dialogueOf, speakersWithoutVoice } from "./speech.ts";

/** Tells beforehand what the next take of a scene would paint, and who couldn't be heard in it. */
export function besidesFilming(
  studio: Studio,
  film: string | null,
  request: DirectorRequest,
): BesidesFilming {
  const pictures = film ? picturesToPaint(studio, film, request) : 0;
  return {
    pictures,
    picturesCost: picturesCost(pictures, studio.markup),
    // Seedance speaks for everybody anyway.
    withoutVoice: request.engine === "seedance25" ? [] : speakersWithoutVoice(request, dialogueOf(request)),
  };
}

/** The place and the first frame; for each role a picture in that place, and for those who aren't in the film's look yet
 *  their face, from near and from afar. Earlier takes have painted most of it. */
function picturesToPaint(studio: Studio, film: string, request: DirectorRequest): number {
  const shown = request.engine === "seedance25" ? { ...request, actors: seenCast(request) } : request;
  const { headshots, closeups } = facesToPaint(studio, film, shown);
  const { sceneNumber = 0, styleContext = {}, actors = [], sceneContinuityPacket: scene } = request;
  const { coverageMode, engine, videoModel = "kling" } = request;
  const hasFirstFrame = Boolean(firstPicture(scene ?? {}, isOnDisk));
  // The others know their cast by the headshots alone. Seedance 2.0 also begins with a frame, in the scene's place.
  if (engine === "seedance25" || videoModel.startsWith("veo")) return headshots;

  const opening = openingScene(request);
  const { slug: look } = askedLook(studio, film, styleContext);
  const { picture: place } = placeToFilm(studio, film, {
    ...request,
    sceneHeading: opening.sceneHeading,
  });
  if (videoModel.startsWith("seedance")) return headshots + (hasFirstFrame ? 0 : place ? 1 : 2);
  const painted = entriesOf(sceneFolders(studio, film, sceneNumber).media("Locations"));
  const stored = filmPart(studio, film, "sceneContinuity")[sceneKey(sceneNumber)] ?? {};

  const newcomers = actors.filter((member) => {
    const { headshotPath: facePath, characterName } = member;
    // A role that has got another name wears what it wore.
    const wardrobe = stored.characterWardrobe?.[characterName.trim().toUpperCase()];
    const known = wardrobe ? { wardrobe } : { characterName };
    return (
      isOnDisk(facePath) &&
      !newestScreenTest(studio, film, {
        ...{ sceneNumber, actorName: nameOf(member), styleName: look, facePath },
        ...known,
      })
    );
  }).length;
  // Whoever is new in the scene is put into its first frame too.
  const isFramePainted =
    newcomers === 0 &&
    knowsPresence(withoutFormerCast(stored, opening), actors) &&
    painted.some(({ name }) => name.startsWith("opening-frame-"));
  const needsFrame = !hasFirstFrame && !(place && isFramePainted);
  // Each single of a coverage begins with a frame of its own.
  const frames = singleOn(request) ? 1 : (needsFrame ? 1 : 0) + (coverageMode?.enabled ? 2 : 0);
  return headshots + closeups + (place ? 0 : 1) + newcomers + frames;
}

/** Of those who aren't in the film's look yet. One actor may play two roles. */
function facesToPaint(studio: Studio, film: string, { styleContext = {}, actors = [] }: DirectorRequest) {
  const { slug: look } = askedLook(studio, film, styleContext);
  const faces = new Map(
    actors.flatMap((member): [string, string][] =>
      isOnDisk(member.headshotPath)
        ? [[slugifyName(nameOf(member), member.actorId), member.headshotPath]]
        : [],
    ),
  );
  const lacking = [...faces].filter(
    ([actor, facePath]) => !findStyledHeadshot(studio.folders, actor, look, film, facePath),
  );
  const withoutCloseup = [...faces.keys()].filter((actor) => {
    const closeup = path.join(lookFolder(studio.folders, film, actor, look), "headshot-closeup.png");
    return lacking.some(([name]) => name === actor) || !isOnDisk(closeup);
  });
  return { headshots: lacking.length, closeups: withoutCloseup.length };
}
