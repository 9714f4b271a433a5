/** What is made ends with the stand-ins, which end with the studio. Nobody should wait for it after the next start. */
export function isLostJob(unknownId: string): boolean {
  return /(^|\/)[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/.test(unknownId);
}

export const lostWords =
  "The studio was closed while its stand-in made this. Nothing was charged: try again.";
