/*
 * Describes genres as plain data, each with an id, a display name and a line of cues for mood,
 * pacing and framing.
 */
import type { StyleEntry } from "./style-entries.ts";

/**
 * An id has to be unique within this list only. "horror", "drama" and "noir" are also ids of look
 * presets, with other texts behind them, and "scifi" here is spelled "sci-fi" there. A genre id is
 * therefore no substitute for a look id: getLookPreset would return a look for "noir" and
 * undefined for "scifi".
 */
export const genres: readonly StyleEntry[] = [
  {
    id: "horror",
    name: "Horror",
    description: "suspense and psychological terror — slow dread, isolation, dark shadows, jump scares",
  },
  {
    id: "scifi",
    name: "Sci-Fi",
    description: "futuristic technology, alien worlds, a sense of wonder, existential stakes",
  },
  {
    id: "drama",
    name: "Drama",
    description: "character-driven — emotional truth, intimate performance, naturalistic atmosphere",
  },
  {
    id: "comedy",
    name: "Comedy",
    description: "light tone, bright visuals, driven by timing, a warm and safe world",
  },
  {
    id: "action",
    name: "Action",
    description: "high energy — fast pacing, dynamic movement, physical stakes, kinetic editing",
  },
  {
    id: "thriller",
    name: "Thriller",
    description: "tense pacing — paranoia, moral ambiguity, tight framing, oppressive atmosphere",
  },
  {
    id: "epic",
    name: "Epic",
    description: "grand scale — sweeping landscapes, historical stakes, heroic compositions",
  },
  {
    id: "found-footage",
    name: "Found Footage",
    description: "documentary realism — handheld urgency, unsteady framing, raw authenticity",
  },
  {
    id: "noir",
    name: "Noir",
    description:
      "dark and stylised — high-contrast shadows, morally ambiguous characters, rain-slicked streets",
  },
  {
    id: "romance",
    name: "Romance",
    description: "love story — soft warm light, close intimate framing, emotional vulnerability",
  },
];
