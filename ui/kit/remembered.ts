import type { RememberedTexts } from "../../common/preferences.ts";
import { bridge } from "../bridge.ts";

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
  return settingOf(key, usual, revive, (text) => {
    if (text === textAt(key)) return;
    const version = versionOf(key) + 1;
    keep(key, text, version);
    unsent[key] = { text, version };
    sendToDisk();
  });
}

/** The same for a copy of what is on the disk anyway. A crash may take the last minute of it. */
export function rememberedCopy<Value>(key: string, usual: Value): Remembered<Value> {
  return settingOf(
    key,
    usual,
    (kept) => kept as Value,
    (text) => void put(key, text),
  );
}

function settingOf<Value>(
  key: string,
  usual: Value,
  revive: (kept: unknown) => Value,
  change: (text: string | null) => void,
): Remembered<Value> {
  const isText = typeof usual === "string";
  return {
    read() {
      try {
        const kept = textAt(key);
        return kept === null ? usual : revive(isText ? kept : JSON.parse(kept));
      } catch {
        return usual;
      }
    },
    write: (value) => change(isText ? String(value) : JSON.stringify(value)),
    forget: () => change(null),
  };
}

/** Texts that the browser's storage has no room for. */
const withoutRoom = new Map<string, string>();

function textAt(key: string): string | null {
  try {
    return withoutRoom.get(key) ?? localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** The browser writes its storage down about once a minute. So the main process gets every change too, and what it has
 *  comes back with the page. Of the two the later version counts. */
const versions = rememberedCopy<Record<string, number | undefined>>("qvtr_remembered_versions", {});
const present = { ...versions.read() };

for (const [key, { text, version }] of Object.entries(globalThis.window?.studioSettings?.remembered ?? {})) {
  if (version > versionOf(key)) keep(key, text, version);
}

function versionOf(key: string): number {
  return present[key] ?? 0;
}

function keep(key: string, text: string | null, version: number): void {
  present[key] = version;
  if (put(key, text)) withoutRoom.delete(key);
  else withoutRoom.set(key, text!);
  // What is missing here must not pass for the later version at the next start.
  versions.write(Object.fromEntries(Object.entries(present).filter(([key]) => !withoutRoom.has(key))));
}

/** Tells whether it could. Where there is no room the old text goes as well, or a later start would take it for the
 *  present one. */
function put(key: string, text: string | null): boolean {
  try {
    if (text !== null) localStorage.setItem(key, text);
    else localStorage.removeItem(key);
    return true;
  } catch {
    if (text !== null) put(key, null);
    return text === null;
  }
}

let unsent: RememberedTexts = {};
let isResting = false;

/** At once, and then as often as somebody who types needs it. */
function sendToDisk(): void {
  if (isResting || Object.keys(unsent).length === 0) return;
  bridge()?.rememberTexts(unsent);
  unsent = {};
  isResting = true;
  setTimeout(() => {
    isResting = false;
    sendToDisk();
  }, 200);
}
