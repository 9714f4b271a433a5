/*
 * Lists frame shapes as plain data, each pairing an aspect ratio with words for how such a picture
 * is composed.
 */
import type { StyleEntry } from "./style-entries.ts";

/**
 * The first two entries leave ":1" out of the id, so "2.39" is the id and "2.39:1" only the name.
 * The other four use one string for both.
 */
export const aspectRatioLooks: readonly StyleEntry[] = [
  {
    id: "2.39",
    name: "2.39:1",
    description: "anamorphic widescreen — scope, oval bokeh, letterbox bars, epic horizontal framing",
  },
  {
    id: "1.85",
    name: "1.85:1",
    description: "standard theatrical widescreen, slightly tighter than scope",
  },
  {
    id: "16:9",
    name: "16:9",
    description: "high-definition widescreen of television, computers and streaming",
  },
  {
    id: "4:3",
    name: "4:3",
    description: "classic vintage frame — early studio films and television, boxy intimate framing",
  },
  {
    id: "1:1",
    name: "1:1",
    description: "square social-media frame, centred compositions, even margins",
  },
  {
    id: "9:16",
    name: "9:16",
    description: "vertical frame — mobile-first, tall and narrow compositions",
  },
];
