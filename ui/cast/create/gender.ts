/** People write their gender in their own words: "Female", "she/her". Null when they say none of these. */
export function genderIn(words: string): "female" | "non-binary" | "male" | null {
  if (/\b(female|woman|girl|she|her)\b/i.test(words)) return "female";
  if (/\b(non-?binary|they|them)\b/i.test(words)) return "non-binary";
  return /\b(male|man|boy|he|him)\b/i.test(words) ? "male" : null;
}
