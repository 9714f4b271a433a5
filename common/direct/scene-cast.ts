import type { ActorRecord } from "../cast.ts";
import { sceneKey } from "../continuity.ts";
import type { CharacterRecord, SceneRecord } from "../production.ts";
import { findNamesInText } from "../screenplay/names.ts";
import type { FilmRecords } from "./film-records.ts";
import type { CharacterPackage, SceneWardrobe } from "./prepared-scene.ts";
import type { DirectorCastMember } from "./request.ts";
import { getSceneElements } from "./scene-elements.ts";
import { spokenInScene } from "./spoken-in-scene.ts";

/** Who is in a scene. Of those who are linked to it only the ones whom its text names, and whoever was put into it by
 *  hand. */
export function charactersInScene(film: FilmRecords, scene: SceneRecord): CharacterRecord[] {
  const { number, characterIds = [] } = scene;
  const added = film.sceneContinuity[sceneKey(number)]?.castRoster?.added ?? [];
  const linked = film.characters.filter(({ scenes }) => scenes?.includes(number)).map(({ id }) => id);
  const text = getSceneElements(film.screenplay, number).map((element) => element.text);
  const named = findNamesInText(text.join("\n"), film.characters);
  const inText = [...characterIds, ...linked].filter((id) => !named || named.has(id));
  return [...new Set([...inText, ...added])].flatMap(
    (id) => film.characters.find((character) => character.id === id) ?? [],
  );
}

/** Each character of a scene with who plays them, what they wear and what they say. */
export function buildCharacterPackages(
  film: FilmRecords,
  scene: SceneRecord | undefined,
): CharacterPackage[] {
  if (!scene) return [];
  const lines = spokenInScene(getSceneElements(film.screenplay, scene.number));
  return charactersInScene(film, scene).map((character) => {
    const actor = film.whoPlays(character.name) ?? null;
    const name = character.name.trim().toUpperCase();
    const said = lines.filter(({ characterName }) => characterName === name).map(({ text }) => text);
    return {
      characterName: character.name,
      characterId: character.id,
      actor,
      sceneWardrobe: wardrobeOf(actor, scene.number) ?? usualWardrobe(character),
      physicalDescription: actor ? describeActor(actor) : undefined,
      voiceReferenceSample: actor?.voiceSamplePath || undefined,
      voiceId: actor?.voiceId || undefined,
      dialogueText: said.join(" ") || undefined,
    };
  });
}

/** An actor may wear in one scene what they wear in another. */
function wardrobeOf(actor: ActorRecord<unknown> | null, sceneNumber: number): SceneWardrobe | undefined {
  const wornIn = (number?: number) => actor?.wardrobes?.find((wardrobe) => wardrobe.sceneNumber === number);
  const own = sceneNumber === 0 ? undefined : wornIn(sceneNumber);
  const worn = own?.linkedSceneNumber ? wornIn(own.linkedSceneNumber) : own;
  return worn && { description: worn.description, referenceImages: worn.referenceImages ?? [] };
}

function usualWardrobe({ defaultWardrobe }: CharacterRecord): SceneWardrobe | undefined {
  const description = defaultWardrobe?.description;
  return description ? { description, referenceImages: [] } : undefined;
}

/** What an actor looks like, in the order in which a painter needs it. */
export function describeActor(actor: ActorRecord<unknown>): string {
  const { age, gender, ethnicity, build, height, hairColor, hairStyle, eyeColor, skinTone } = actor;
  const hair = hairColor ? `${hairColor} hair${hairStyle ? ` (${hairStyle})` : ""}` : hairStyle;
  return [
    sentence(
      [age && `${age} year old`, gender].filter(Boolean).join(" "),
      ethnicity,
      build && `${build} build`,
      height,
    ),
    sentence(hair, eyeColor && `${eyeColor} eyes`, skinTone && `${skinTone} skin tone`),
    actor.distinguishingFeatures,
  ]
    .filter(Boolean)
    .join(" ");
}

/** The same in a few words: "female, 40yo, Irish, grey hair, slim build". */
export function summarizeActor(actor: ActorRecord<unknown>): string {
  const { gender, age, ethnicity, hairColor, build } = actor;
  const traits = [
    gender,
    age && `${age}yo`,
    ethnicity,
    hairColor && `${hairColor} hair`,
    build && `${build} build`,
  ];
  return traits.filter(Boolean).join(", ");
}

function sentence(...traits: unknown[]): string {
  const known = traits.filter(Boolean);
  return known.length > 0 ? `${known.join(", ")}.` : "";
}

/** The cast as a render is told it. */
export function castOf(
  packages: readonly CharacterPackage[],
  characters: CharacterRecord[],
): DirectorCastMember[] {
  return packages.map((pack) => {
    const { characterName, characterId, actor, sceneWardrobe, physicalDescription, voiceId } = pack;
    return {
      characterName,
      characterId: characterId || null,
      actorName: actor?.name || characterName,
      actorId: actor?.id ?? null,
      headshotPath: actor?.headshotPath || null,
      physicalDescription: physicalDescription ?? "",
      wardrobeDescription: sceneWardrobe?.description ?? "",
      actorDescription: actor?.description ?? "",
      influences: influencesOf(actor),
      roleDescription: characters.find(({ id }) => id === characterId)?.description ?? "",
      voiceDescription: actor?.voiceDescription ?? "",
      voiceId: voiceId ?? null,
    };
  });
}

/** Real people tell of them in several parts. */
function influencesOf(actor: ActorRecord<unknown> | null): string {
  const { influences = "" } = actor ?? {};
  return typeof influences === "string"
    ? influences
    : Object.values(influences ?? {})
        .filter(Boolean)
        .join(". ");
}
