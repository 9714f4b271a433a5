import { joinHandlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { singleStepHandlers } from "./auditions/single-steps.ts";
import { libraryHandlers } from "./library.ts";

/** Actors, their faces and voices, who plays what, and auditions. */
export const castHandlers = (studio: Studio) =>
  joinHandlers(libraryHandlers(studio), singleStepHandlers(studio));
