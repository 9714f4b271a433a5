import type { ScriptBlock } from "./blocks.ts";
import { sceneHeadingPattern } from "./headings.ts";

/** Who speaks under a cue: "NORA (V.O.)" is NORA. */
export function cueName(cue: string): string {
  return cue.split("(", 1)[0]!.trim();
}

/** The cue after a role was renamed: "NORA (V.O.)" is "ADA (V.O.)" then. */
export function renamedCue(cue: string, from: string, to: string): string {
  const name = cueName(cue);
  return name !== "" && name.toUpperCase() === from.trim().toUpperCase() ? cue.replace(name, () => to) : cue;
}

/** The names of everyone who speaks, as spelled in the script, by the alphabet. */
export function collectCueNames(blocks: ScriptBlock[]): string[] {
  return speakersInOrder(blocks).sort();
}

/** The same in the order in which they first speak: the leads stand before the bit parts. */
export function speakersInOrder(blocks: ScriptBlock[]): string[] {
  const names = new Set<string>();
  for (const { type, text } of blocks) {
    if (type === "character" && isSpeaker(text)) names.add(cueName(text));
  }
  return [...names];
}

/** Who is in each scene, in capitals: those who speak, and those of `knownNames` who are mentioned outside the
 *  dialogue. */
export function buildSceneCharacterIndex(
  blocks: ScriptBlock[],
  knownNames: string[] = [],
): Map<number, Set<string>> {
  const index = new Map<number, Set<string>>();
  const known = knownNames.map((name) => name.trim().toUpperCase()).filter(Boolean);
  for (const { type, text, sceneNumber } of blocks) {
    if (sceneNumber === 0) continue;
    if (type === "scene_heading") {
      index.set(sceneNumber, new Set());
      continue;
    }
    const names = index.get(sceneNumber)!;
    if (type === "character") {
      if (isSpeaker(text)) names.add(cueName(text).toUpperCase());
    } else if (type === "action" || type === "general" || type === "shot" || type === "transition") {
      const capitals = text.toUpperCase();
      for (const name of known) if (holdsWord(capitals, name)) names.add(name);
    }
  }
  return index;
}

/** The ids of those whose name occurs in the text; null when there is no text to look in. */
export function findNamesInText(
  text: string | null | undefined,
  people: { id: string; name: string }[],
): Set<string> | null {
  if (!text?.trim()) return null;
  const capitals = text.toUpperCase();
  const found = people.filter(({ name }) => {
    const word = name.trim().toUpperCase();
    return word !== "" && holdsWord(capitals, word);
  });
  return new Set(found.map((person) => person.id));
}

function isSpeaker(cue: string): boolean {
  return cueName(cue) !== "" && !sceneHeadingPattern.test(cue.trim());
}

const partOfWord = /[\p{L}\p{M}\p{N}_]/u;

function holdsWord(text: string, word: string): boolean {
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    const before = text[at - 1] ?? "";
    const after = text[at + word.length] ?? "";
    if (!partOfWord.test(before) && !partOfWord.test(after)) return true;
  }
  return false;
}
