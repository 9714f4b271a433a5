/** What must not appear in the picture. */
export function negativeBase(isAnimation: boolean): string {
  const faults = "blurry, distorted limbs, extra fingers, bad hands, text overlays, watermark, artifacts";
  return isAnimation
    ? `${faults}, live action, photorealistic, real photography`
    : `${faults}, cartoon, animated, illustrated, cel-shaded, drawn, changing clothes, wardrobe shift`;
}

/** Adds what keeps people from looking like plastic, as far as the prompt does not say it already. */
export function appendAntiSheenTerms(negativePrompt: string, isAnimation: boolean): string {
  if (isAnimation) return negativePrompt;
  const said = negativePrompt.toLowerCase();
  const missing = antiSheenTerms.filter((term) => !said.includes(term.toLowerCase()));
  return [negativePrompt, ...missing].filter(Boolean).join(", ");
}

const antiSheenTerms = [
  "plastic skin",
  "waxy skin",
  "over-smoothed faces",
  "airbrushed skin",
  "CGI sheen",
  "AI gloss",
  "rubbery skin",
  "uncanny valley",
  "overprocessed",
  "artificial skin texture",
  "glossy plastic look",
];
