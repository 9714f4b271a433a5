import type { Studio } from "../studio.ts";

/** Keeps the signed-in user's token for the calls that are made in their name; anything but a text empties it. */
export function setAccessToken(studio: Studio, token: unknown): void {
  studio.accessToken = {
    value: typeof token === "string" && token ? token : null,
    version: studio.accessToken.version + 1,
  };
}

export function getAccessToken(studio: Studio): string | null {
  return studio.accessToken.value;
}
