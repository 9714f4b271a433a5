import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** Music, songs and sounds. */
export function composeHandlers(_studio: Studio) {
  return handlers({});
}
