import { joinHandlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { auditionHandlers } from "./auditions/handlers.ts";
import { singleStepHandlers } from "./auditions/single-steps.ts";
import { libraryHandlers } from "./library.ts";
import { packageHandlers } from "./package.ts";
import { headshotHandlers } from "./pictures.ts";
import { portraitHandlers } from "./portraits.ts";
import { realPersonHandlers } from "./real-person/handlers.ts";
import { textHandlers } from "./texts.ts";
import { unfinishedHandlers } from "./unfinished.ts";
import { voiceHandlers } from "./voices.ts";

/** Actors, their faces and voices, who plays what, and auditions. */
export const castHandlers = (studio: Studio) =>
  joinHandlers(
    libraryHandlers(studio),
    packageHandlers(studio),
    textHandlers(studio),
    headshotHandlers(studio),
    portraitHandlers(studio),
    voiceHandlers(studio),
    unfinishedHandlers(studio),
    realPersonHandlers(studio),
    auditionHandlers(studio),
    singleStepHandlers(studio),
  );
