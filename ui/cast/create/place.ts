import { projectToken } from "../../stores/film.ts";
import type { Creation } from "./creation.ts";

export function placeOfRole(name: string): string {
  return `role ${projectToken()} ${name}`;
}

/** The role that the actor is made for, if any. */
export function roleOf({ place }: Creation): string | undefined {
  return /^role \S+ (.+)$/.exec(place)?.[1];
}
