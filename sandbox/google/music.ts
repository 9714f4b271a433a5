import { diceOf } from "../media/dice.ts";
import { sentences } from "./briefs.ts";
import { type Question, valueAfter } from "./question.ts";

const techniques = [
  "pulsing low strings under broad brass chords, a harmony that moves by thirds, and a rhythm that tightens bar by bar",
  "a lone woodwind over soft string clusters, modal harmony that avoids its home key, and long rests between phrases",
  "piano figures that repeat with small changes, warm middle strings, and a slow rise from tenderness to resolve",
];

/** The same wish, with the composer it names replaced by how such music is made. */
export function withoutComposer({ text }: Question): string {
  const prompt = text.split("User prompt:").at(-1)!.trim();
  const manner = diceOf(prompt).pick(techniques);
  const named =
    /(?:,?\s*(?:in the style of|like|by|à la|inspired by)\s+)?\b\p{Lu}[\p{L}'-]+(?:\s+\p{Lu}[\p{L}.'-]*){1,3}/u;
  return sentences(prompt.replace(named, ""), `Written with ${manner}`);
}

export function scoreBrief({ text }: Question): string {
  const style = valueAfter(text, "Global score style:");
  const scene = valueAfter(text, "Scene:");
  const seconds = Number.parseInt(valueAfter(text, "Duration:"), 10) || 45;
  const mood = /night|rain|dark/i.test(scene) ? "a dark, hushed opening" : "an open, breathing first phrase";
  return sentences(
    style,
    `For ${scene || "this scene"}, begin with ${mood} and let the theme arrive after ${Math.round(seconds / 3)} seconds`,
    "Leave room for the voices and end on an unresolved chord",
  );
}
