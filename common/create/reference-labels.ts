/** What a reference picture of DIAL IT IN stands for, in the order in which they are offered. The accent marks its slot. */
export const referenceLabelTypes = [
  { id: "face", label: "Face Reference", accent: "#fb7185" },
  { id: "location", label: "Location", accent: "#7dd3fc" },
  { id: "style", label: "Style Reference", accent: "#fbbf24" },
  { id: "wardrobe", label: "Wardrobe", accent: null },
  { id: "object", label: "Object", accent: null },
  { id: "lighting", label: "Lighting Reference", accent: null },
  { id: "colorgrade", label: "Color Grade", accent: null },
  { id: "custom", label: "Custom", accent: null },
] as const;

export type ReferenceLabel = (typeof referenceLabelTypes)[number]["id"];
export type ReferenceLabelType = (typeof referenceLabelTypes)[number];
