/** Looks that a clip can be filmed in again. */
export const restylePresets = [
  {
    id: "day-to-night",
    label: "Day → Night",
    icon: "🌙",
    prompt:
      "Transform to nighttime. Dark sky, artificial lights, shadows deepen. Maintain all subjects and camera movement exactly.",
  },
  {
    id: "night-to-day",
    label: "Night → Day",
    icon: "☀",
    prompt:
      "Transform to daytime. Natural sunlight, bright sky. Maintain all subjects and camera movement exactly.",
  },
  {
    id: "add-rain",
    label: "Add Rain",
    icon: "🌧",
    prompt:
      "Add heavy rain, wet surfaces, puddles reflecting light. Maintain all subjects and camera movement exactly.",
  },
  {
    id: "add-fog",
    label: "Add Fog",
    icon: "🌫",
    prompt: "Add thick atmospheric fog, reduce visibility in background. Maintain all subjects exactly.",
  },
  {
    id: "add-snow",
    label: "Add Snow",
    icon: "❄",
    prompt:
      "Add falling snow, frost on surfaces. Cold atmosphere. Maintain all subjects and camera movement exactly.",
  },
  {
    id: "golden-hour",
    label: "Golden Hour",
    icon: "🌅",
    prompt:
      "Transform to golden hour. Warm orange-amber sunlight, long shadows, rich tones. Maintain all subjects exactly.",
  },
  {
    id: "horror",
    label: "Horror",
    icon: "👁",
    prompt:
      "Add horror atmosphere. Desaturate, add grain, darken edges, dread. Maintain all subjects exactly.",
  },
  {
    id: "sci-fi",
    label: "Sci-Fi",
    icon: "🚀",
    prompt:
      "Add sci-fi elements. Holographic overlays, neon accents, futuristic atmosphere. Maintain all subjects exactly.",
  },
  {
    id: "bw",
    label: "B&W",
    icon: "🎞",
    prompt: "Convert to black and white. High contrast, cinematic. Maintain all subjects exactly.",
  },
  {
    id: "vintage",
    label: "Vintage Film",
    icon: "📽",
    prompt:
      "Apply vintage film look. 35mm grain, warm tones, slight vignette. Maintain all subjects exactly.",
  },
] as const;

export type RestylePreset = (typeof restylePresets)[number];
