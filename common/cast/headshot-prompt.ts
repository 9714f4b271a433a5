import { type Appearance, knownOf } from "./appearance.ts";

/** What a picture model is told about a face. */

/** Opens every prompt for a headshot. */
export const headshotSetting =
  "Professional headshot photograph for a film casting portfolio. Studio lighting against a neutral gray backdrop. Sharp focus on face, shallow depth of field. Photorealistic, high quality, natural skin texture. Head and shoulders framing. Portrait orientation.";

export interface DescribedPerson extends Appearance {
  /** NaN and 0 say nothing. */
  age?: number;
  description?: string;
}

/** The headshot of somebody described in words. What isn't known is left out. */
export function headshotPrompt(person: DescribedPerson): string {
  const { gender, age, ethnicity, build, weight, hairColor, hairStyle, eyeColor, skinTone } = knownOf(person);
  return [
    headshotSetting,
    gender && `Subject is ${gender}.`,
    age && `Approximately ${age} years old.`,
    ethnicity && `${ethnicity} ethnicity.`,
    build && `${build} build.`,
    weight && `Weighs approximately ${weight}.`,
    // A style says nothing without its colour.
    hairColor && `${[hairColor, hairStyle].filter(Boolean).join(" ")} hair.`,
    eyeColor && `${eyeColor} eyes.`,
    skinTone && `${skinTone} skin tone.`,
    person.distinguishingFeatures && `Notable features: ${person.distinguishingFeatures}.`,
    person.description,
  ]
    .filter(Boolean)
    .join(" ");
}

/** Lets influences colour a face without copying one. */
export function likenessGuard(influences: string[]): string {
  return `The actor has a similar screen presence and look to ${influences.join(" and ")}, but is a unique individual — NOT these actual people.`;
}
