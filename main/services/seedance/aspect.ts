/** The shapes that Seedance 2.0 films in. */
const shapes = ["21:9", "16:9", "4:3", "1:1", "3:4", "9:16"];

/** The shape for a film's aspect. Seedance 2.5 has a mapping of its own. */
export function seedance20AspectRatio(aspect: string): string {
  if (aspect === "2.39:1") return "21:9";
  return shapes.includes(aspect) ? aspect : "16:9";
}

/** The shape that comes closest to a picture. */
export function nearestAspectRatio(width: number, height: number): string {
  if (!width || !height) return "16:9";
  const distance = (shape: string) => {
    const [wide, high] = shape.split(":").map(Number);
    return Math.abs(Math.log((wide! * height) / (high! * width)));
  };
  return shapes.toSorted((one, other) => distance(one) - distance(other))[0]!;
}
