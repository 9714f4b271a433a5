import fs from "node:fs";
import path from "node:path";
import { slugifyName } from "../../common/slugs.ts";
import { projectMediaRoot } from "../storage/media-folder.ts";
import type { Folders, Studio } from "../studio.ts";

export interface SeedanceCastMember {
  characterName: string;
  actorName?: string;
  actorId?: string | null;
  /** The user wants this character filmed from the description alone. */
  refDisabled?: boolean;
  /** A picture that the user chose instead of the styled headshot. */
  refOverridePath?: string | null;
}

type Named = Pick<SeedanceCastMember, "characterName" | "actorName">;

export interface StyledCastRef extends Named {
  /** Prompts call the picture `[Image<n>]`. */
  elementIndex: number;
  styledHeadshotPath: string;
}

/** The pictures that tell Seedance who is who, and the characters that still have none in this look. */
export function collectStyledCastRefs(
  { folders }: Pick<Studio, "folders">,
  cast: SeedanceCastMember[],
  styleName: string,
  projectPath: string,
): { refs: StyledCastRef[]; missing: Named[] } {
  const refs: StyledCastRef[] = [];
  const missing: Named[] = [];
  for (const { characterName, actorName, actorId, refDisabled, refOverridePath } of cast) {
    const name = actorName || characterName;
    if (refDisabled || !(refOverridePath || name)) continue;
    const styledHeadshotPath =
      refOverridePath || findStyledHeadshot(folders, slugifyName(name!, actorId), styleName, projectPath);
    if (styledHeadshotPath) {
      refs.push({ characterName, actorName, elementIndex: refs.length + 1, styledHeadshotPath });
    } else missing.push({ characterName, actorName });
  }
  return { refs, missing };
}

/** An actor's headshot in the look of a film. Older films keep it among their own files. */
export function findStyledHeadshot(
  folders: Folders,
  actorSlug: string,
  styleName: string,
  projectPath: string,
): string | null {
  if (!projectPath) return null;
  const places = [
    path.join(projectMediaRoot(folders, projectPath), "Style", actorSlug, styleName),
    path.join(projectPath, "actors", actorSlug, "production-looks", styleName),
  ];
  return places.map((folder) => path.join(folder, "headshot.png")).find(fs.existsSync) ?? null;
}
