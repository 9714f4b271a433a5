import {
  looksOfRole,
  type RenderEngine,
  type SceneContinuityRecord,
  sceneKey,
} from "../../../common/continuity.ts";
import type { FilmRecords } from "../../../common/direct/film-records.ts";
import { buildCharacterPackages, summarizeActor } from "../../../common/direct/scene-cast.ts";
import { styleOfScene } from "../../../common/direct/style-text.ts";
import type { SceneRecord } from "../../../common/production.ts";
import { lookName, slugifyName } from "../../../common/slugs.ts";
import { bridge } from "../../bridge.ts";
import { useCastStore } from "../../stores/cast.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { filmSettings, useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { isFilmed, type Role, sceneRecord } from "./scene-changes.ts";

/** A role of the scene, as its slot shows it. */
export interface CastEntry extends Role {
  characterName: string;
  actorName?: string;
  headshotPath?: string;
  /** The headshot in the look of the film. */
  styledHeadshotPath?: string;
  /** Of the actor; while nobody plays the role, all that the film says of it. */
  physicalDescription: string;
  /** Of the role, in the director's words. */
  description: string;
  /** What they wear in the scene, as far as somebody has said so. */
  wardrobe: string;
  /** Nobody else may say their lines, so they are filmed also when they are taken off the card. */
  isSpeaking: boolean;
}

/** Everybody who is filmed in the scene, in the order of the film's characters. */
export function castInScene(
  film: FilmRecords,
  scene: SceneRecord,
  styledHeadshots: Record<string, string>,
): CastEntry[] {
  const packages = buildCharacterPackages(film, scene);
  return film.characters.flatMap(({ id, name, description = "" }) => {
    const inScene = packages.find(({ characterId }) => characterId === id);
    if (!inScene) return [];
    const { actor, sceneWardrobe, physicalDescription = "", dialogueText } = inScene;
    return {
      ...{ characterId: id, characterName: name, description },
      actorId: actor?.id ?? null,
      actorName: actor?.name,
      headshotPath: actor?.headshotPath || undefined,
      styledHeadshotPath: actor ? styledHeadshots[slugifyName(actor.name, actor.id)] : undefined,
      physicalDescription: actor ? summarizeActor(actor) : physicalDescription,
      wardrobe: sceneWardrobe?.description ?? "",
      isSpeaking: dialogueText !== undefined,
    };
  });
}

/** The cast's headshots in the look that the scene would be filmed in now. The film knows those of its last take, which
 *  may have been in another one. */
export function headshotsInLook(sceneNumber: number): Record<string, string> {
  const look = lookOfScene(sceneNumber);
  const headshots = Object.entries(useProjectStore.getState().productionLookResults);
  return Object.fromEntries(headshots.filter(([, picture]) => picture.split(/[/\\]/).at(-2) === look));
}

/** A take brings its cast into the look first. Whatever is painted from now on goes by these faces. */
export async function findNewHeadshots(): Promise<void> {
  const film = projectToken();
  const headshots = await bridge()
    ?.productionLookScanResults()
    .catch(() => null);
  ifSameProject(film, () => headshots && useProjectStore.getState().setProductionLookResults(headshots));
}

function lookOfScene(sceneNumber: number): string {
  return lookName(styleOfScene(filmSettings(), sceneRecord(sceneNumber)));
}

/** Those who have a slot on the scene's card. */
export function useCastOnCard(sceneNumber: number): CastEntry[] {
  const key = sceneKey(sceneNumber);
  const scene = useProductionStore(({ scenes }) => scenes.find(({ number }) => number === sceneNumber));
  const characters = useProductionStore((state) => state.characters);
  const screenplay = useScreenplayStore((state) => state.screenplayJSON);
  const castRoster = useProjectStore((state) => state.sceneContinuity[key]?.castRoster);
  const looks = useProjectStore((state) => state.sceneContinuity[key]?.characters);
  useProjectStore((state) => state.productionLookResults);
  useProjectStore(() => lookOfScene(sceneNumber));
  const { whoPlays } = useCastStore();
  if (!scene) return [];
  const sceneContinuity = { [key]: { castRoster, characters: looks } };
  const film = { screenplay, characters, whoPlays, scenes: [], locations: [], sceneContinuity };
  return castInScene(film, scene, headshotsInLook(sceneNumber)).filter(
    ({ characterId }) => !castRoster?.removed?.includes(characterId),
  );
}

/** How a role is filmed in the scene: as it was made up for it, else as the actor looks in the film. */
export function lookInScene(
  scene: SceneContinuityRecord | null | undefined,
  entry: CastEntry,
  engine: RenderEngine,
): string | undefined {
  return lookMadeFor(scene, entry, engine) || entry.styledHeadshotPath || entry.headshotPath;
}

/** The picture that was made or chosen for the role in this scene. */
export function lookMadeFor(
  scene: SceneContinuityRecord | null | undefined,
  role: Role,
  engine: RenderEngine,
): string | null | undefined {
  return looksOfRole(scene, role).find((look) => isFilmed(look, engine))?.bodyShot;
}
