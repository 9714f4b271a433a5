import type { Studio } from "../studio.ts";
import { lookbookHandlers } from "./lookbook.ts";
import { pictureListHandlers } from "./picture-lists.ts";
import { pictureRequestHandlers } from "./picture-requests.ts";
import { worldHandlers } from "./worlds.ts";

/** Pictures made from a description, the lookbook and trained worlds. */
export function createHandlers(studio: Studio) {
  return {
    ...pictureRequestHandlers(studio),
    ...pictureListHandlers(studio),
    ...lookbookHandlers(studio),
    ...worldHandlers(studio),
  };
}
