/** Phones and cameras film more light than a film for every screen can show. Monitors bring it down, and so does this table
 *  for ffmpeg, which tells the colour to show for each that was filmed: white paper becomes a light grey, and what is
 *  brighter shares the room above it. */
export function highRangeTable(transfer: HighRange): string {
  const lightOf = lights[transfer];
  const steps = Array.from({ length: size }, (_, step) => step / (size - 1));
  const rows = steps.flatMap((blue) =>
    steps.flatMap((green) => steps.map((red) => shownFor(lightOf([red, green, blue])))),
  );
  return [
    `LUT_3D_SIZE ${size}`,
    ...rows.map((colour) => colour.map((part) => part.toFixed(5)).join(" ")),
  ].join("\n");
}

/** As ffmpeg calls them. */
export type HighRange = keyof typeof lights;

export function isHighRange(transfer = ""): transfer is HighRange {
  return Object.hasOwn(lights, transfer);
}

type Colour = [red: number, green: number, blue: number];

const size = 33;
/** The light of white paper, in candelas per square metre. */
const paper = 203;

/** How much light is meant by a signal; 1 is white paper. */
const lights = {
  "arib-std-b67": (signal: Colour): Colour => {
    const scene = signal.map((part) =>
      part <= 0.5 ? part ** 2 / 3 : (Math.exp((part - 0.55991073) / 0.17883277) + 0.28466892) / 12,
    ) as Colour;
    const [red, green, blue] = scene;
    const brightness = 0.2627 * red + 0.678 * green + 0.0593 * blue;
    return scene.map((part) => (part * brightness ** 0.2 * 1000) / paper) as Colour;
  },
  smpte2084: (signal: Colour): Colour =>
    signal.map((part) => {
      const root = part ** (1 / 78.84375);
      const light = Math.max(0, root - 0.8359375) / (18.8515625 - 18.6875 * root);
      return (light ** (1 / 0.1593017578125) * 10_000) / paper;
    }) as Colour,
};

function shownFor(light: Colour): Colour {
  const brightest = Math.max(...light);
  const share = brightest > 0 ? toned(brightest) / brightest : 0;
  const [red, green, blue] = light.map((part) => part * share) as Colour;
  // From the wide colours of such files to those of all screens.
  return [
    1.6605 * red - 0.5876 * green - 0.0728 * blue,
    -0.1246 * red + 1.1329 * green - 0.0083 * blue,
    -0.0182 * red - 0.1006 * green + 1.1187 * blue,
  ].map(asSignal) as Colour;
}

function toned(light: number): number {
  if (light <= 1) return light / 2;
  const stops = Math.log2(light);
  return Math.min(1, stops < 0.55 ? 0.5 + 0.274 * stops : 0.54 + 0.2 * stops);
}

function asSignal(light: number): number {
  const within = Math.min(1, Math.max(0, light));
  return within <= 0.0031308 ? within * 12.92 : 1.055 * within ** (1 / 2.4) - 0.055;
}
