declare global {
  interface Window {
    /** Files whose paths the desktop layer is looking up, by the number of the request. */
    filesToLocate?: Map<number, File[]>;
  }
}

let lastRequest = 0;

/** Where dropped or chosen files lie on the disk; a page can't see that by itself. Copy `dataTransfer.files` while
 *  its event is being handled: the browser empties the list afterwards. */
export async function pathsOfDroppedFiles(files: Iterable<File>): Promise<string[]> {
  const list = [...files];
  if (list.length === 0) return [];
  const request = ++lastRequest;
  window.filesToLocate ??= new Map();
  window.filesToLocate.set(request, list);
  try {
    return (await window.desktopChrome!.ask("chrome:locate-files", { request })) as string[];
  } finally {
    window.filesToLocate.delete(request);
  }
}

/** Photos of phones may come without a type. */
export function isPicture({ type, name }: Pick<File, "type" | "name">): boolean {
  return type.startsWith("image/") || /\.hei[cf]$/i.test(name);
}
