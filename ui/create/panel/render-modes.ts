import { type ReferenceLabelType, referenceLabelTypes } from "../../../common/create/reference-labels.ts";
import { plainPrices } from "../../../common/prices.ts";

/** The ways in which pictures are painted here. */
export const createModes = [
  {
    id: "worlds",
    badge: "🌍",
    label: "WORLDS",
    heading: "Build from Scratch",
    sub: "Text-to-image. No reference image needed. Fastest and cheapest.",
    engine: "Flux Pro",
    refSlots: 0,
    refRequired: false,
    costPerImage: plainPrices.picture.worlds,
    promptFamily: "flux",
  },
  {
    id: "expand",
    badge: "🔗",
    label: "REFINE",
    heading: "Edit What You Have",
    sub: "Load a render and push it into new angles, related locations, or different times of day.",
    engine: "Flux 2 Pro Edit",
    refSlots: 1,
    refRequired: false,
    costPerImage: plainPrices.picture.expand,
    promptFamily: "flux",
  },
  {
    id: "characters",
    badge: "🎛️",
    label: "DIAL IT IN",
    heading: "Build with References",
    sub: "Add up to 5 reference images — faces, locations, styles, wardrobe. Label each slot to guide the AI.",
    engine: "Flux 2 Pro Edit",
    refSlots: 5,
    refRequired: false,
    costPerImage: plainPrices.picture.characters,
    promptFamily: "characters",
  },
  {
    id: "char-sheet",
    badge: "📋",
    label: "CHARACTER SHEET",
    heading: "Character Reference Sheet",
    sub: "Creates a multi-angle reference sheet for consistent actor rendering across every scene.",
    engine: "Flux 2 Pro Edit",
    refSlots: 9,
    refRequired: false,
    costPerImage: plainPrices.picture["char-sheet"],
    promptFamily: "characters",
  },
  {
    id: "flux-schnell",
    badge: "⚡",
    label: "QUICK",
    heading: "Instant Draft",
    sub: "Flux Schnell — ultra-fast generation at minimal cost. Great for rapid prompt testing.",
    engine: "Flux Schnell",
    refSlots: 0,
    refRequired: false,
    costPerImage: plainPrices.picture["flux-schnell"],
    promptFamily: "flux",
  },
  {
    id: "flux-ultra",
    badge: "💎",
    label: "ULTRA",
    heading: "Maximum Quality",
    sub: "Flux Pro Ultra — highest detail and resolution. Premium cost, unmatched output.",
    engine: "Flux Pro Ultra",
    refSlots: 0,
    refRequired: false,
    costPerImage: plainPrices.picture["flux-ultra"],
    promptFamily: "flux",
  },
  {
    id: "nano-banana",
    badge: "🍌",
    label: "NANO BANANA",
    heading: "Nano Banana",
    sub: "Google Gemini image generation — fast and versatile. Great for characters and concept art.",
    engine: "Nano Banana",
    refSlots: 0,
    refRequired: false,
    costPerImage: plainPrices.picture["nano-banana"],
    promptFamily: "flux",
  },
  {
    id: "nano-banana-pro",
    badge: "🍌✨",
    label: "NANO PRO",
    heading: "Nano Banana Pro",
    sub: "Gemini Pro image generation — maximum photorealism. Best for actors and faces.",
    engine: "Nano Banana Pro",
    refSlots: 0,
    refRequired: false,
    costPerImage: plainPrices.picture["nano-banana-pro"],
    promptFamily: "flux",
  },
] as const;

export type CreateMode = (typeof createModes)[number];
export type CreateModeId = CreateMode["id"];

/** Those that stand as cards; the others are in the list of all models. */
export const mainModes: readonly CreateModeId[] = ["char-sheet", "expand", "worlds", "characters"];

export function modeOf(id: string): CreateMode {
  return createModes.find((mode) => mode.id === id) ?? createModes[0];
}

/** The others work from pictures. */
export function isTextToImageMode(id: string): boolean {
  return !["expand", "characters", "char-sheet"].includes(id);
}

export function getReferenceLabelType(id: string): ReferenceLabelType {
  return (
    referenceLabelTypes.find((type) => type.id === id) ??
    referenceLabelTypes.find((type) => type.id === "style")!
  );
}

/** What a photo for a character sheet shows. */
export const characterSheetAngles = [
  { id: "front-facing", label: "Front Facing" },
  { id: "expression", label: "Expression" },
  { id: "side-profile", label: "Side Profile" },
  { id: "three-quarter", label: "3/4 View" },
  { id: "back-view", label: "Back View" },
  { id: "detail", label: "Detail" },
  { id: "full-body", label: "Full Body" },
  { id: "other", label: "Other" },
] as const;

export type CharacterSheetAngle = (typeof characterSheetAngles)[number]["id"];

export const frameSizes = [
  { id: "project", label: "Match Project" },
  { id: "16:9", label: "16:9", text: "Standard / YouTube" },
  { id: "9:16", label: "9:16", text: "TikTok / Reels" },
  { id: "2.39:1", label: "2.39:1", text: "Cinematic scope" },
  { id: "1:1", label: "1:1", text: "Square" },
  { id: "4:3", label: "4:3", text: "Classic TV" },
] as const;

export type FrameSizeChoice = (typeof frameSizes)[number]["id"];

/** The shape of the pictures. In the frame of an upright film, the eight panels of a character sheet would be too small
 *  to go by. */
export function frameToPaint(model: CreateModeId, chosen: FrameSizeChoice, aspectOfFilm: string): string {
  if (chosen !== "project") return chosen;
  return model === "char-sheet" ? "16:9" : aspectOfFilm;
}
