import type { DirectorCastMember } from "../../common/direct/request.ts";
import { nameOf } from "./cast-into-look.ts";

/** Describes a cast to an engine that is shown few pictures of it, or none. Empty when nothing is known of anybody. */
export function characterBlock(cast: DirectorCastMember[]): string {
  const lines = cast.flatMap((member) => {
    const { characterName, physicalDescription, wardrobeDescription } = member;
    const wardrobe = wardrobeDescription.trim();
    const parts = [physicalDescription.trim(), wardrobe && `Wearing: ${wardrobe}`].filter(Boolean);
    const name = characterName || nameOf(member);
    return name && parts.length > 0
      ? `- ${name}: ${parts.join(". ")}. Maintain exact appearance throughout.`
      : [];
  });
  return lines.length > 0 ? ["\nCharacters in this scene:", ...lines].join("\n") : "";
}
