/** A setting that outlives the window, on this computer. */
export interface Remembered<Value> {
  read(): Value;
  write(value: Value): void;
  forget(): void;
}

/** Keeps a setting under its key: a text as it is, all else as JSON. `usual` is read while nothing is kept, and when
 *  what is kept can't be used; `revive` puts right what JSON or an older version made of it. */
export function remembered<Value>(
  key: string,
  usual: Value,
  revive: (kept: unknown) => Value = (kept) => kept as Value,
): Remembered<Value> {
  const isText = typeof usual === "string";
  return {
    // Storage may be missing, full or locked.
    read() {
      try {
        const kept = localStorage.getItem(key);
        return kept === null ? usual : revive(isText ? kept : JSON.parse(kept));
      } catch {
        return usual;
      }
    },
    write(value) {
      try {
        localStorage.setItem(key, isText ? String(value) : JSON.stringify(value));
      } catch {
        forget(key);
      }
    },
    forget: () => forget(key),
  };
}

/** When there is no room, the old value goes as well, so that no later start takes it for the present one. */
function forget(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // Locked storage keeps what it has.
  }
}
