const extractedStillPaths = new Set<string>();

/** Remembers that a picture was taken from a video since the window opened. A challenge waits for one to be used. */
export function markExtractedStill(path: string): void {
  extractedStillPaths.add(path);
}

export function isExtractedStill(path: string): boolean {
  return extractedStillPaths.has(path);
}
