/** Short directions for the next take, to press instead of typing them. */
export const directionChips = [
  "Push camera closer",
  "More handheld energy",
  "Warmer lighting",
  "Tighter framing",
  "Slower pace",
  "Different angle",
  "More silence",
  "Darker shadows",
  "Wider shot",
  "More emotion",
];

/** What was typed, and one more direction. */
export function withDirection(text: string, chip: string): string {
  const typed = text.trim();
  return typed ? `${typed}, ${chip.toLowerCase()}` : chip;
}
