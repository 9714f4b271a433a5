import { randomBytes } from "node:crypto";
import { readLasting, writeLasting } from "../lasting.ts";
import type { Voice } from "../media/sound.ts";
import { library } from "./library.ts";

/** A voice that the user designed or cloned. */
export interface SavedVoice {
  voice_id: string;
  name: string;
  description: string;
  category: "generated" | "cloned";
  sound: Voice;
}

export function savedVoices(folder: string): SavedVoice[] {
  return readLasting(folder, "voices", () => []);
}

export function saveVoice(folder: string, voice: Omit<SavedVoice, "voice_id">): SavedVoice {
  const saved = { voice_id: newId(), ...voice };
  writeLasting(folder, "voices", [...savedVoices(folder), saved]);
  return saved;
}

export function removeVoice(folder: string, id: string): boolean {
  const voices = savedVoices(folder);
  const kept = voices.filter((voice) => voice.voice_id !== id);
  if (kept.length < voices.length) writeLasting(folder, "voices", kept);
  return kept.length < voices.length;
}

/** Three different voices that fit the same words. They can be saved later, but not for ever. */
export function designSounds(folder: string, description: string): [id: string, sound: Voice][] {
  const sounds = [1, 2, 3].map((): [string, Voice] => {
    const id = newId();
    return [id, { ...soundOf(description), seed: id }];
  });
  writeLasting(folder, "designed-voices", [...designedSounds(folder), ...sounds].slice(-100));
  return sounds;
}

export function designedSound(folder: string, id: string): Voice | undefined {
  return new Map(designedSounds(folder)).get(id);
}

function designedSounds(folder: string): [id: string, sound: Voice][] {
  return readLasting(folder, "designed-voices", () => []);
}

/** How a voice sounds, whether it is the user's own or the library's. */
export function findSound(folder: string, id: string): Voice | undefined {
  const shared = library.find((voice) => voice.voice_id === id);
  if (shared) return { gender: shared.gender, accent: shared.accent, seed: id };
  return savedVoices(folder).find((voice) => voice.voice_id === id)?.sound;
}

/** Gender and accent, where the words give them. */
export function soundOf(description: string): Omit<Voice, "seed"> {
  const words = description.toLowerCase();
  const female = /\b(female|woman|girl|lady|mother|grandmother|she|her)\b/.test(words);
  const male = /\b(male|man|boy|guy|father|grandfather|he|his)\b/.test(words);
  const accent = library.find((voice) => words.includes(voice.accent.replace("us-", "")))?.accent;
  return { ...((female || male) && { gender: female ? "female" : "male" }), ...(accent && { accent }) };
}

function newId(): string {
  return randomBytes(15).toString("hex").slice(0, 20);
}
