/** By the first bytes of a photo: phones and clouds often call a HEIC photo ".jpg", and a JPEG ".heic". */
export function isHeic(photo: Uint8Array): boolean {
  return /^ftyp(?:he[iv]|mif1|msf1)/.test(String.fromCharCode(...photo.subarray(4, 12)));
}
