import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** Pictures made from a description, the lookbook and trained worlds. */
export function createHandlers(_studio: Studio) {
  return handlers({});
}
