/** The path on the disk, also of one that was kept with "local://" before it and a version behind it. */
export function plainPath(path: string): string {
  return path.replace(/^local:\/\/(.*?)(\?t=\d+)?$/s, "$1");
}
