import { cueName } from "../screenplay/names.ts";
import { dialogueCue } from "../spoken-lines.ts";
import type { DialogueLine } from "./dialogue.ts";
import type { SceneElement } from "./scene-elements.ts";
import { maxSceneLengthSecs } from "./scene-length.ts";

/** What is spoken in a scene, and by whom. "NORA (V.O.) (CONT'D)" is NORA, unseen. */
export function spokenInScene(elements: readonly SceneElement[]): DialogueLine[] {
  const lines: DialogueLine[] = [];
  let speaker = "";
  let isUnseen = false;
  for (const [blockIndex, { type, text }] of elements.entries()) {
    if (type === "character") {
      speaker = cueName(text).toUpperCase();
      isUnseen = isUnseenCue(text);
    } else if (type === "parenthetical") {
      isUnseen ||= isVoiceOver(text);
    } else if (type === "dialogue" && speaker) {
      const characterName = speaker;
      lines.push({ characterName, text, orderIndex: lines.length, blockIndex, isVoiceOver: isUnseen });
    }
  }
  return lines;
}

export function isUnseenCue(cue: string): boolean {
  return [...cue.matchAll(/[(（][^)）]*[)）]?/g)].some(([extension]) => isVoiceOver(extension));
}

/** Whether a bracket says that its speaker is heard and not seen: "(V.O.)", "o.s.", "OV", and its like in scripts of other
 *  languages. */
export function isVoiceOver(bracket: string): boolean {
  const mark = /^(?:V\.?O|O\.?[SV]|(?:VOIX)?OFF|З\.?К|ЗАКАДРОМ|画外音|旁白)\.?$/;
  return mark.test(bracket.replaceAll(/[()（）\s]/g, "").toUpperCase());
}

/** Too much is said for the length of the scene. */
export interface DialogueOverflow {
  /** One line is too long for any shot, whatever the length. */
  longLine: boolean;
  /** A length that holds it all. */
  suggestSecs: number;
}

/** Bytes of speech that the video models take in one line, and in each stretch of a scene. */
const mostInLine = 440;
const mostInChunk = 450;

/** The longest stretch that is filmed at once, in seconds. */
const chunkSecs = 15;

/** How many stretches a scene of this length is filmed in. */
export function chunksIn(seconds: number): number {
  return Math.max(1, Math.ceil(seconds / chunkSecs));
}

/** Null when all that is spoken fits into the scene. What doesn't would fail halfway through a paid take. */
export function dialogueOverflow(lines: readonly DialogueLine[], seconds: number): DialogueOverflow | null {
  const sizes = lines.map(({ characterName, text }) => bytesOf(dialogueCue(characterName, text)));
  const total = sizes.reduce((sum, size) => sum + size, 0);
  const longLine = sizes.some((size) => size > mostInLine);
  const chunks = chunksIn(seconds);
  if (!longLine && total <= chunks * mostInChunk) return null;
  const suggested = Math.max(chunks + 1, Math.ceil(total / mostInChunk));
  return { longLine, suggestSecs: Math.min(maxSceneLengthSecs, suggested * chunkSecs) };
}

function bytesOf(text: string): number {
  return new TextEncoder().encode(text).length;
}
