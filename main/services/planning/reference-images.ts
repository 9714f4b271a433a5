import { isOnDisk } from "../../media/media-files.ts";

export interface ReferenceSources {
  actors: { characterName: string; headshotPath?: string | null }[];
  keyScenePath?: string | null;
  wardrobeOrLocationPath?: string | null;
}

/** Chooses the three pictures that tell most of a scene. The film's key scene goes first, then two faces at most; whoever
 *  finds no place has to be described in words. */
export function selectReferenceImages({ actors, keyScenePath, wardrobeOrLocationPath }: ReferenceSources): {
  referenceImages: string[];
  actorsNeedingDetailedDescription: string[];
} {
  const faces = actors.filter(({ headshotPath }) => isOnDisk(headshotPath));
  const shown = faces.slice(0, 2);
  const pictures = [
    keyScenePath,
    ...shown.map(({ headshotPath }) => headshotPath),
    shown.length < 2 ? wardrobeOrLocationPath : null,
  ];
  return {
    referenceImages: pictures.filter(isOnDisk),
    actorsNeedingDetailedDescription: [
      ...actors.filter((actor) => !faces.includes(actor)),
      ...faces.slice(2),
    ].map(({ characterName }) => characterName),
  };
}
