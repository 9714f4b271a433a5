/** The address under which the window shows a file of the disk. Takes a path, or a text that begins with
 *  "local://"; an address the browser can load by itself stays as it is. A new `version` makes the browser read
 *  the file again. */
export function localUrl(path: string, version?: number | string): string {
  if (/^(data|blob|https?):/i.test(path)) return path;
  let file = path;
  let query = version === undefined ? "" : `?t=${encodeURIComponent(version)}`;
  if (path.startsWith("local://")) {
    // Only here can "?t=" be a query: a file's own name may hold a question mark.
    const [, name = "", asked = ""] = /^local:\/\/(.*?)(\?t=\d+)?$/s.exec(path) ?? [];
    file = name;
    query ||= asked;
  }
  const segments = file.split("/").map((segment) => encodeURIComponent(segment.toWellFormed()));
  return `/local${file.startsWith("/") ? "" : "/"}${segments.join("/")}${query}`;
}
