import type { StyleEntry } from "./style-entries.ts";

/** Ways to light and to move that belong to one hand, named after what they do. */
export const cinematographerLooks: readonly StyleEntry[] = [
  {
    id: "motivated",
    name: "Motivated Light",
    description:
      "naturalistic light with minimal fill, only motivated practical and window sources, no visible lighting set-up, deep blacks, golden warmth indoors",
  },
  {
    id: "magic-hour",
    name: "Magic Hour",
    description:
      "natural light only, very long unbroken takes, magic-hour and overcast exteriors, a camera that moves fluidly with its subjects, organic grain",
  },
  {
    id: "large-format",
    name: "Large Format",
    description:
      "large-format film, vast compositions in which the subjects are dwarfed, film grain at every focal length, practical light found on location",
  },
  {
    id: "painted-light",
    name: "Painted Light",
    description:
      "painterly bold colour — warm amber for one character, cold blue for another — a rich saturated palette, theatrical spotlight shadows",
  },
  {
    id: "half-dark",
    name: "Half Dark",
    description:
      "intentional underexposure, intimate skin tones with rich shadow detail, low-key naturalism, subjects half-lit in darkness",
  },
];
