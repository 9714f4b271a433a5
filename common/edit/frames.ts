/** The studio counts 24 frames a second, whatever a file has. */
export const framesPerSecond = 24;

/** Where the frame begins that is seen at this moment. */
export function frameSeen(seconds: number): number {
  return Math.max(0, Math.floor(seconds * framesPerSecond + 0.01) / framesPerSecond);
}

/** The place between two frames that is nearest. */
export function nearestFrame(seconds: number): number {
  // What lies half-way always goes the same way, or rounding would part a picture from its sound.
  return Math.round(seconds * framesPerSecond - 1e-6) / framesPerSecond || 0;
}
