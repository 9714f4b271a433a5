import { wholeWordsOf } from "../../../common/cut-text.ts";
import type { ContentMode } from "../../../common/project.ts";
import type { CastEntry } from "./scene-cast.ts";

/** Asks for the face of somebody whom no actor plays yet. The director's own words come first; the script fills in. */
export function portraitPrompt(
  { characterName, description, physicalDescription, wardrobe }: CastEntry,
  film: { contentMode: ContentMode; style?: string; script: string },
): string {
  const words = description.trim() || physicalDescription.trim();
  const script = [description.trim() && physicalDescription.trim(), wholeWordsOf(film.script, 500).trim()]
    .filter(Boolean)
    .join("\n");
  const reference =
    film.contentMode === "animation"
      ? `An animation-style character reference, explicitly not photorealistic, in this style: ${film.style}.`
      : `A photorealistic live-action character reference.${film.style ? ` Style: ${film.style}` : ""}`;
  return [
    `${reference} A head-and-shoulders portrait of the character "${characterName}".`,
    words && `DIRECTOR'S DESCRIPTION (authoritative, must match): ${words}`,
    wardrobe && `They wear: ${wardrobe}`,
    script &&
      `SCRIPT CONTEXT (fill in only details the description leaves out; never contradict it): "${script}"`,
    "The age, gender and ethnicity are right for this character: a real character of this film, not a random model. The face is clear and well lit, the background neutral.",
  ]
    .filter(Boolean)
    .join("\n\n");
}
