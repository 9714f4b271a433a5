import type { CompositionType } from "../../../common/compose/takes.ts";

/** What music is described with. */

export const compositionTypes: { id: CompositionType; name: string; note?: string }[] = [
  { id: "score", name: "Score", note: "(instrumental)" },
  { id: "song", name: "Song", note: "(with vocals)" },
  { id: "sfx", name: "Sound Effects" },
];

export const moods = [
  "Tense",
  "Melancholy",
  "Joyful",
  "Terrifying",
  "Mysterious",
  "Romantic",
  "Heroic",
  "Peaceful",
  "Angry",
  "Suspenseful",
  "Bittersweet",
  "Epic",
  "Nostalgic",
  "Whimsical",
  "Ominous",
  "Triumphant",
  "Lonely",
  "Frantic",
];

export const genres = [
  "Orchestral / Symphonic",
  "Electronic / Synth",
  "Piano / Solo Instrument",
  "Jazz / Blues",
  "Rock / Guitar Driven",
  "Ambient / Drone / Textural",
  "Choir / Vocal",
  "Folk / Acoustic",
  "World Music / Ethnic",
  "Percussion / Rhythmic",
  "Hip Hop / Trap Beats",
  "Classical Chamber",
];

export const sfxCategories = [
  "Rain / Weather",
  "Traffic / Vehicles",
  "Footsteps / Movement",
  "City Ambient",
  "Nature / Forest",
  "Restaurant / Interior",
  "Impact / Crash",
  "Doors / Objects",
  "Tones / Alerts",
  "Water",
  "Fire / Crackling",
  "Crowd / Murmur",
  "Ocean / Beach",
  "Interior Ambient",
  "Explosion",
];

export const tempos = [
  { id: "auto", label: "Auto" },
  { id: "slow", label: "Slow" },
  { id: "medium", label: "Med" },
  { id: "fast", label: "Fast" },
  { id: "very_fast", label: "V.Fast" },
];

export const dynamics = [
  { id: "constant", label: "Constant", tip: "Steady throughout", words: "steady throughout" },
  { id: "build", label: "Build", tip: "Grows in intensity", words: "building in intensity" },
  { id: "fade", label: "Fade", tip: "Fades out gradually", words: "fading out gradually" },
  { id: "arc", label: "Arc", tip: "Rises then falls", words: "rising then falling" },
];

/** As the prompt writes them; on the screen a flat has its sign. */
export const musicalKeys = [
  ...["C", "G", "D", "A", "E", "B", "F", "Bb", "Eb", "Ab"].map((key) => `${key} Major`),
  ...["A", "E", "B", "D", "G", "C", "F", "Bb"].map((key) => `${key} Minor`),
];
