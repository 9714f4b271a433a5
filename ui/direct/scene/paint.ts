import { sceneKey } from "../../../common/continuity.ts";
import { wholeWordsOf } from "../../../common/cut-text.ts";
import { placeOfPicture } from "../../../common/direct/picture-slot.ts";
import { getSceneElements } from "../../../common/direct/scene-elements.ts";
import { type PlaceToFilm, unwantedPlaces } from "../../../common/direct/scene-place.ts";
import { styleOfScene, unsetAnimation } from "../../../common/direct/style-text.ts";
import type { SceneRecord } from "../../../common/production.ts";
import type { StyleOverride } from "../../../common/production-look.ts";
import type { BlockType } from "../../../common/screenplay/document.ts";
import { whenMade } from "../../film/orders.ts";
import { projectToken } from "../../stores/film.ts";
import { filmSettings, useProjectStore } from "../../stores/project.ts";
import { filmRecords } from "../film-records.ts";
import { orderPicture, type PaintedPicture } from "../picture-orders.ts";
import { engineOf } from "../scene-request.ts";
import { portraitPrompt } from "./portrait-prompt.ts";
import { type CastEntry, castInScene, headshotsInLook, lookInScene, lookMadeFor } from "./scene-cast.ts";
import { changeScene, sceneInFilm, sceneRecord } from "./scene-changes.ts";
import { askForPlace } from "./scene-place.ts";

/** What the card has painted. The pictures enter the scene by themselves. */

export async function renderLocationImage(sceneNumber: number): Promise<PaintedPicture> {
  const scene = sceneInFilm(sceneNumber);
  if (!scene) return noScene;
  const place = await placeToPaint(sceneNumber);
  if (!place) return otherFilm;
  const { words, samePlace } = place;
  // They may be those of the location. The scene keeps them beside the picture that is painted from them.
  if (words) changeScene(sceneNumber, { locationDescription: words });
  return orderPicture({ sceneNumber, shows: "location" }, "generateLocationReference", {
    sceneNumber,
    sceneHeading: scene.heading,
    sceneDescription: linesOf(sceneNumber, "action", "general").join(" "),
    ...{ locationDescription: words || undefined, samePlace },
    styleOverride: { ...styleOf(sceneNumber), ...styleReferences() },
  });
}

/** Puts the actor into the scene's place in costume. Whoever has no face yet gets a portrait. */
export async function renderCastLook(sceneNumber: number, entry: CastEntry): Promise<PaintedPicture> {
  const scene = sceneInFilm(sceneNumber);
  const { characterId, actorId, actorName, characterName, headshotPath } = entry;
  const slot = { sceneNumber, shows: "look", characterId, actorId } as const;
  if (!headshotPath) {
    const { contentMode, currentProject } = useProjectStore.getState();
    return orderPicture(slot, "generateCharacterPortrait", {
      actorId: actorId ?? characterId,
      aspectRatio: currentProject?.settings.aspectRatio,
      prompt: portraitPrompt(entry, {
        contentMode,
        style: styleOf(sceneNumber).styleText,
        script: linesOf(sceneNumber, "action", "general", "shot").join(" "),
      }),
    });
  }
  return orderPicture(slot, "productionScreenTest", () =>
    inPlace(sceneNumber, (place) => ({
      ...{ sceneNumber, headshotPath, actorName, characterName },
      physicalDescription: [entry.physicalDescription, entry.description.trim()].filter(Boolean).join(". "),
      wardrobeDescription: entry.wardrobe,
      locationDescription: place.words,
      locationImagePath: place.picture,
      sceneHeading: scene?.heading ?? "",
      sceneActionText: linesOf(sceneNumber, "action", "general").join("\n"),
      look: styleOf(sceneNumber).look,
    })),
  );
}

/** With the cast, or the place alone. */
export async function renderOpeningFrame(
  sceneNumber: number,
  { withActors }: { withActors: boolean },
): Promise<PaintedPicture> {
  const scene = sceneInFilm(sceneNumber);
  if (!scene) return noScene;
  const slot = { sceneNumber, shows: "opening frame" } as const;
  return withActors && castToFrame(scene).length > 0
    ? orderPicture(slot, "composeOpeningFrame", () =>
        inPlace(sceneNumber, (place) => frameOfCast(scene, place)),
      )
    : orderPicture(slot, "regenerateStoryboardFrame", () =>
        inPlace(sceneNumber, (place) => emptyFrame(scene, place)),
      );
}

const castToFrame = (scene: SceneRecord) => castInScene(filmRecords(), scene, headshotsInLook(scene.number));

function frameOfCast(scene: SceneRecord, { picture, samePlace, words }: PlaceToFilm) {
  const { number: sceneNumber, heading: sceneHeading } = scene;
  const record = sceneRecord(sceneNumber);
  const { engine } = engineOf(sceneNumber);
  return {
    ...{ sceneNumber, sceneHeading, ...sceneInWords(sceneNumber) },
    firstShotText: linesOf(sceneNumber, "shot")[0] ?? null,
    aspectRatio: useProjectStore.getState().currentProject?.settings.aspectRatio || "16:9",
    ...{ locationImagePath: picture ?? undefined, unwantedPlaces: unwantedPlaces(record ?? {}), samePlace },
    locationDescription: words || undefined,
    styleOverride: styleOf(sceneNumber),
    actors: castToFrame(scene).map((entry) => ({
      ...{ characterName: entry.characterName, actorName: entry.actorName, actorId: entry.actorId },
      headshotPath: lookInScene(record, entry, engine),
      wardrobeDescription: entry.wardrobe,
      isDressed: Boolean(lookMadeFor(record, entry, engine)),
    })),
  };
}

function emptyFrame({ number: sceneNumber, heading, location }: SceneRecord, place: PlaceToFilm) {
  const { picture, words } = place;
  // Where no picture shows it, the heading says at what time of the day the scene plays.
  const where = picture ? words || location || heading : [heading, words].filter(Boolean).join(". ");
  const { sceneText, directorDescription } = sceneInWords(sceneNumber);
  return {
    ...{ sceneKey: sceneKey(sceneNumber), sceneNumber, frameIndex: 0, actors: [] },
    locationImagePath: picture ?? undefined,
    locationDescription: where,
    styleDescription: styleOf(sceneNumber).styleText,
    ...styleReferences(),
    customDescription: `Cinematic wide establishing shot of empty location. ${where}. No people visible.`,
    ...{ directorDescription, scriptContent: sceneText },
    preserveVersion: true,
    look: styleOf(sceneNumber).look,
  };
}

/** What happens in a scene, and what its opening frame is to show. */
function sceneInWords(sceneNumber: number) {
  return {
    sceneText: wholeWordsOf(linesOf(sceneNumber, "action", "general").join("\n"), 1500),
    directorDescription: sceneRecord(sceneNumber)?.keyFrameDescription?.trim() || undefined,
  };
}

const noScene = { success: false as const, error: "That scene is not in the script." };

const otherFilm = { success: false as const, error: "Another film was opened meanwhile." };

/** Nothing once another film is open, or its scene of this number would be painted. */
async function placeToPaint(sceneNumber: number, film = projectToken()): Promise<PlaceToFilm | null> {
  const place = await askForPlace(sceneNumber);
  return film === projectToken() ? place : null;
}

/** The picture of the place may be on its way. Without it another place would be painted, and paid for too. */
async function inPlace<Request>(
  sceneNumber: number,
  requestFor: (place: PlaceToFilm) => Request,
): Promise<Request | null> {
  const film = projectToken();
  const ofPlace = placeOfPicture({ sceneNumber, shows: "location" });
  await whenMade("picture", ({ place }) => place === ofPlace);
  const place = await placeToPaint(sceneNumber, film);
  return place && requestFor(place);
}

function linesOf(sceneNumber: number, ...types: BlockType[]): string[] {
  return getSceneElements(filmRecords().screenplay, sceneNumber)
    .filter(({ type }) => types.includes(type))
    .map(({ text }) => text);
}

/** The look that a scene would be filmed in now, and in words for painters. */
export function styleOf(sceneNumber: number): StyleOverride {
  const look = styleOfScene(filmSettings(), sceneRecord(sceneNumber));
  const unset = look.contentMode === "animation" ? unsetAnimation : undefined;
  return { styleText: look.personalStyle || look.animationStyle || unset, look };
}

function styleReferences(): { styleRef1?: string; styleRef2?: string } {
  const { styleRef1, styleRef2 } = useProjectStore.getState().currentProject?.settings ?? {};
  return { styleRef1: styleRef1 || undefined, styleRef2: styleRef2 || undefined };
}

/** Everybody of the cast who has a face, one after the other. Answers how many came. */
export async function renderLooks(
  sceneNumber: number,
): Promise<{ success: boolean; count: number; error?: string }> {
  const scene = sceneInFilm(sceneNumber);
  const cast = scene ? castInScene(filmRecords(), scene, {}) : [];
  if (cast.length === 0) {
    return { success: false, count: 0, error: "No characters in this scene are in the cast" };
  }
  let count = 0;
  let error: string | undefined;
  for (const entry of cast.filter(({ headshotPath }) => headshotPath)) {
    const answer = await renderCastLook(sceneNumber, entry);
    if (answer.success) count += 1;
    else error ??= answer.error;
  }
  return { success: count > 0, count, ...(error && { error }) };
}
