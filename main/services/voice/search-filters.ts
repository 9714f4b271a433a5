import type { VoiceSearchFilters } from "../../../common/voices.ts";

/** What a voice described in the user's own words is looked for by. */
export function extractVoiceSearchParams(description: string): VoiceSearchFilters {
  const text = description.toLowerCase();
  const filters: VoiceSearchFilters = { category: "high_quality" };

  if (/\b(?:male|man|guy|masculine|(?:he|his)(?= ))\b/.test(text)) filters.gender = "male";
  if (/\b(?:female|woman|girl|feminine|(?:she|her)(?= ))\b/.test(text)) filters.gender = "female";

  for (const [age, words] of ageWords) if (words.test(text)) filters.age = age;

  const accent = accentWords.find(([words]) => text.includes(words));
  if (accent) filters.accent = accent[1];

  // An article that stayed behind is nothing to search for.
  const rest = text.replace(filteredWords, "").replace(/\s+/g, " ").trim();
  if (rest.replace(/[^\p{L}\p{N} ]/gu, "").trim().length > 2) filters.search = rest.slice(0, 100);
  return filters;
}

/** Beginnings of words, so that "elderly" and "older" count too. The last that fits wins. */
const ageWords: [age: string, words: RegExp][] = [
  ["young", /\b(?:young|teen|youth|20s|twenties|child|kid)/],
  ["middle_aged", /\b(?:middle.?aged?\b|mid-[3-9]0s|30s|40s|50s|mature)/],
  // Neither "middle-aged" nor "30 years old" is old.
  ["old", /\b(?:(?<!years?[ -])old|elder|senior|70s|80s|(?<!middle.?)aged|grandpa|grandma)/],
];

/** The first that occurs wins. */
const accentWords: [words: string, accent: string][] = [
  ["southern", "us-southern"],
  ["drawl", "us-southern"],
  ["new york", "american_new_york"],
  ["brooklyn", "american_new_york"],
  ["british", "british"],
  ["english", "british"],
  ["posh", "british"],
  ["cockney", "british_cockney"],
  ["australian", "australian"],
  ["aussie", "australian"],
  ["irish", "irish"],
  ["scottish", "scottish"],
  ["french", "french"],
  ["german", "german"],
  ["indian", "indian"],
  ["japanese", "japanese"],
  ["african", "african"],
  ["caribbean", "caribbean"],
  ["spanish", "spanish"],
  ["latino", "spanish"],
  ["russian", "russian"],
  ["american", "american"],
  ["neutral", "american"],
  ["midwest", "american_midwestern"],
  ["texas", "us-southern"],
  ["boston", "american"],
];

/** What the other filters already say, and "etc". */
const filteredWords = /\b(?:male|female|man|woman|young|old|middle.?aged?|\d0s|american|british|etc)\b/g;
