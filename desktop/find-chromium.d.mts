/** The machine's Chromium; `CHROMIUM_PATH` names another one. */
export function findChromium(): string | undefined;
/** The first of these programs that exists, each given by its name or its whole path. */
export function findProgram(places: (string | undefined)[]): string | undefined;
