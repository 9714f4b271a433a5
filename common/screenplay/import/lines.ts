/** The trimmed lines of a text file, whichever system wrote it. */
export function scriptLines(text: string): string[] {
  return text.split(/\r\n|\r|\n/).map((line) => line.trim());
}
