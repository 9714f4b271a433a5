import sharp from "sharp";

/** Whether a model can look at it. */
export function isPicture(file: Uint8Array): Promise<boolean> {
  return sharp(file)
    .metadata()
    .then(
      () => true,
      () => false,
    );
}
