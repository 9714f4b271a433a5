/** Small things the window remembers over a restart. Storage may be missing, full or locked: nothing here throws. */

export function readLocal(key: string): string | null {
  try {
    return globalThis.localStorage?.getItem(key) ?? null;
  } catch {
    return null;
  }
}

/** When there is no room, the old value goes as well, so that no later start takes it for the present one. */
export function writeLocal(key: string, value: string): void {
  try {
    globalThis.localStorage?.setItem(key, value);
  } catch {
    removeLocal(key);
  }
}

export function removeLocal(key: string): void {
  try {
    globalThis.localStorage?.removeItem(key);
  } catch {
    // Locked storage keeps what it has.
  }
}
