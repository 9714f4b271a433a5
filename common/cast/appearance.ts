import { oneLine } from "../words.ts";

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

/** An actor's record always has them, and notes what nobody has written. */
export interface AgeAndBuild {
  age?: number;
  build?: string;
  isAgeOpen?: boolean;
  isBuildOpen?: boolean;
}

/** Stands in an actor's record where nothing is known of them. It is never said to a model, nor shown. */
export const notSpecified = "Not specified";

/** Without what isn't known. An age of 0 says nothing. */
export function knownOf<Person extends object>(person: Person): Person {
  const { age, isAgeOpen, isBuildOpen } = person as Partial<AgeAndBuild>;
  const unwritten = { age: isAgeOpen || age === 0, build: isBuildOpen };
  const known = Object.entries(person).filter(
    ([field, trait]) => isKnown(trait) && !unwritten[field as keyof typeof unwritten],
  );
  return Object.fromEntries(known) as Person;
}

/** Stands in the record until somebody writes them. */
export const assumedAgeAndBuild = {
  age: 30,
  isAgeOpen: true,
  build: "Average",
  isBuildOpen: true,
} satisfies AgeAndBuild;

/** What a form brings into the record. An empty field changes nothing there. */
export function writtenAgeAndBuild({ age, build }: Pick<AgeAndBuild, "age" | "build">): AgeAndBuild {
  return {
    ...(Number.isFinite(age) && { age, isAgeOpen: undefined }),
    ...(build && { build, isBuildOpen: undefined }),
  };
}

/** Where nobody has written the age or the build of somebody known, their description tells it. */
export function descriptionInstead(
  { age, build }: { age?: number | string; build?: string },
  description?: string,
): string {
  return age && build ? "" : oneLine(description);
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

/** What a description says of it: "A woman of forty", "He limps", "In her sixties". Whoever else it names comes later. */
export function genderDescribed(words: string): "female" | "male" | null {
  const inTheir = (whose: string) => `in ${whose} (?:\\w+[ -])?(?:teens|\\w+ties|\\d+s)`;
  const female = `\\w*woman|girl|lady|female|she|mother|wife|daughter|sister|widow|${inTheir("her")}`;
  const male = `man|boy|gentleman|male|he|father|husband|son|brother|widower|${inTheir("his")}`;
  const said = new RegExp(`\\b(?:(${female})|(?:${male}))\\b`, "i").exec(words);
  return said && (said[1] ? "female" : "male");
}
