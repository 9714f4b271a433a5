/** Names that come from outside (a location, an actor, a film) and become one folder or file name. */

/** The name as a single path segment: a slash becomes "-", only "." and ".." are refused. */
export function pathSegment(name: string): string {
  const segment = withoutSlashes(name);
  if (segment === "." || segment === "..") throw new Error(`"${name}" cannot be used as a name`);
  return segment;
}

/** The same for names that are only compared: it refuses none. */
export function withoutSlashes(name: string): string {
  return name.replaceAll("/", "-").replaceAll("\0", "");
}

/** Whether the text names one entry of a folder just as it stands. */
export function isPathSegment(text: unknown): text is string {
  return typeof text === "string" && text !== "" && text !== "." && text !== ".." && !/[/\\\0]/.test(text);
}

/** Scenes are whole numbers: 1..n in the script, 0 and -2 for pickup shots, -1 for imported takes. */
export function wholeSceneNumber(value: unknown): number {
  if (!Number.isSafeInteger(value)) throw new Error(`"${value}" is not a scene number`);
  return value as number;
}
