/** What somebody looks like, in words: an actor, a role, or somebody who is still to be painted. */
export interface Appearance {
  gender?: string;
  ethnicity?: string;
  build?: string;
  height?: string;
  weight?: string;
  hairColor?: string;
  hairStyle?: string;
  eyeColor?: string;
  skinTone?: string;
  distinguishingFeatures?: string;
}

/** Stands in an actor's record where nothing is known of them. It is never said to a model, nor shown. */
export const notSpecified = "Not specified";

/** Without what isn't known. */
export function knownOf<Person extends object>(person: Person): Person {
  return Object.fromEntries(Object.entries(person).filter(([, trait]) => isKnown(trait))) as Person;
}

/** A real person's gender may be "unspecified", a role's "Any". */
export function isKnown(trait: unknown): boolean {
  return typeof trait !== "string" || !/^(not specified|unspecified|any)$/i.test(trait);
}

/** People write their gender in their own words: "Female", "she/her". Null when they say none of these. */
export function genderIn(words: string): "female" | "non-binary" | "male" | null {
  if (/\b(female|woman|girl|she|her)\b/i.test(words)) return "female";
  if (/\b(non-?binary|they|them)\b/i.test(words)) return "non-binary";
  return /\b(male|man|boy|he|him)\b/i.test(words) ? "male" : null;
}

/** What a description says of it: "A woman of forty", "He limps". Whoever else it names comes later. */
export function genderDescribed(words: string): "female" | "male" | null {
  const female = "woman|girl|lady|female|she|mother|wife|daughter|sister|widow";
  const male = "man|boy|gentleman|male|he|father|husband|son|brother|widower";
  const said = new RegExp(`\\b(?:(${female})|(?:${male}))\\b`, "i").exec(words);
  return said && (said[1] ? "female" : "male");
}
