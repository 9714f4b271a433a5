import type { StyleEntry } from "./style-entries.ts";

/** When a film plays. */
export const eras: readonly StyleEntry[] = [
  {
    id: "contemporary",
    name: "Contemporary",
    description: "present day — modern fashion, current technology, vehicles and design",
  },
  {
    id: "2000s",
    name: "2000s",
    description: "turn of the millennium — flip phones, early internet, cargo trousers, chrome",
  },
  {
    id: "1990s",
    name: "1990s",
    description: "grunge years — flannel shirts, video tapes, cassette decks, neon signs",
  },
  {
    id: "1980s",
    name: "1980s",
    description: "neon and synth — big hair, shoulder pads, arcade games, muscle cars",
  },
  {
    id: "1970s",
    name: "1970s",
    description: "bell bottoms, wood-panelled interiors, earth tones, rotary phones",
  },
  {
    id: "1960s",
    name: "1960s",
    description: "mod and psychedelic — bold geometric patterns, miniskirts, space-age optimism",
  },
  {
    id: "1950s",
    name: "1950s",
    description: "post-war years — diners, drive-ins, full skirts, black-and-white television",
  },
  {
    id: "victorian",
    name: "Victorian",
    description: "19th century — gas lamps, horse-drawn carriages, corsets, cobblestones",
  },
  {
    id: "medieval",
    name: "Medieval",
    description: "Middle Ages — castles, torchlight, armour, mud paths, rough-hewn stone",
  },
  {
    id: "future",
    name: "Futuristic",
    description: "holographic displays, chrome surfaces, flying vehicles, neon megacities",
  },
];
