import { slugifyName } from "../../common/slugs.ts";
import { findStyledHeadshot } from "../storage/styled-headshots.ts";
import type { Studio } from "../studio.ts";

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
