import { firstNamed } from "./first-named.ts";

/** What a film's look does to every colour. */
interface Grade {
  /** 0 leaves only light and shadow, 1 changes nothing. */
  colour: number;
  /** Above 1, shadows get deeper and lights brighter. */
  contrast: number;
  /** By how much red, green and blue are strengthened. */
  tint: [red: number, green: number, blue: number];
  /** How much lighter everything gets, of 255. */
  lift?: number;
}

export type GradeName =
  "monochrome" | "horror" | "western" | "neon" | "documentary" | "spectacle" | "watercolour" | "cel";

const grades: Record<GradeName, Grade> = {
  monochrome: { colour: 0, contrast: 1.3, tint: [1, 1, 1.02] },
  horror: { colour: 0.42, contrast: 1.12, tint: [0.74, 0.92, 0.86] },
  western: { colour: 0.66, contrast: 1.08, tint: [1.12, 0.98, 0.78] },
  neon: { colour: 1.3, contrast: 1.18, tint: [0.94, 0.88, 1.2] },
  documentary: { colour: 0.6, contrast: 0.9, tint: [1, 1.01, 0.98] },
  spectacle: { colour: 1.35, contrast: 1.14, tint: [1.04, 0.99, 0.98] },
  watercolour: { colour: 0.85, contrast: 0.62, tint: [1.05, 1.01, 0.95], lift: 52 },
  cel: { colour: 1.28, contrast: 1.02, tint: [1.02, 1, 1], lift: 12 },
};

const names: { words: RegExp; grade: GradeName }[] = [
  { words: /science fiction|\bsci-?fi\b|\bneon\b|cyan and magenta|cyberpunk/i, grade: "neon" },
  { words: /black[- ]and[- ]white|monochrome|film noir|silver-gelatin/i, grade: "monochrome" },
  { words: /\bhorror\b|sickly/i, grade: "horror" },
  { words: /\bwestern\b|burnt sienna/i, grade: "western" },
  { words: /documentary|handheld framing, natural focus/i, grade: "documentary" },
  { words: /water ?colou?r|transparent washes|hand-drawn/i, grade: "watercolour" },
  { words: /\banime\b|\bcel\b|comic-book|bold simplified shapes/i, grade: "cel" },
  { words: /maximalist spectacle|kinetic/i, grade: "spectacle" },
];

/** The look that the words ask for, if it is more than natural colour. */
export function gradeOf(words: string): GradeName | undefined {
  return firstNamed(words, names)?.kind.grade;
}

/** A drawing in the colours of this look. */
export function graded(drawing: string, name: GradeName | undefined): string {
  if (!name) return drawing;
  return drawing.replace(/#[\da-f]{6}/gi, (colour) => change(colour, grades[name]));
}

function change(colour: string, { colour: strength, contrast, tint, lift = 0 }: Grade): string {
  const channels = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16)) as [
    number,
    number,
    number,
  ];
  const light = 0.3 * channels[0] + 0.59 * channels[1] + 0.11 * channels[2];
  const changed = channels.map((channel, i) => {
    const value = (light + (channel - light) * strength) * tint[i]!;
    return Math.round(Math.min(255, Math.max(0, (value - 118) * contrast + 118 + lift)));
  });
  return `#${changed.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
}
