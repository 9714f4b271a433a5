export function mix(one: string, other: string, share: number): string {
  return joined(one, other, (a, b) => a + (b - a) * share);
}

export const darker = (colour: string, share: number) => mix(colour, "#0a0b12", share);
export const lighter = (colour: string, share: number) => mix(colour, "#ffffff", share);

/** A colour as this light shows it. White light changes nothing. */
export const lit = (colour: string, light: string) => joined(colour, light, (a, b) => (a * b) / 255);

export const brightness = (colour: string) =>
  [1, 3, 5].reduce((sum, at) => sum + Number.parseInt(colour.slice(at, at + 2), 16), 0) / 3;

function joined(one: string, other: string, join: (a: number, b: number) => number): string {
  const channels = [1, 3, 5].map((at) => {
    const [a, b] = [one, other].map((colour) => Number.parseInt(colour.slice(at, at + 2), 16)) as [
      number,
      number,
    ];
    return Math.min(255, Math.round(join(a, b)))
      .toString(16)
      .padStart(2, "0");
  });
  return `#${channels.join("")}`;
}
