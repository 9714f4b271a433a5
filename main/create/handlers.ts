import type { Studio } from "../studio.ts";
import { pictureListHandlers } from "./picture-lists.ts";

/** Pictures made from a description, the lookbook and trained worlds. */
export function createHandlers(studio: Studio) {
  return { ...pictureListHandlers(studio) };
}
