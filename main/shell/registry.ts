import type { MessageChannel, RequestChannel } from "../../bridge/catalogue.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { adminMailHandlers } from "../admin/mail-handlers.ts";
import { videoHandlers } from "../cast/auditions/single-steps.ts";
import { castHandlers } from "../cast/library.ts";
import { restyleHandlers } from "../edit/restyle.ts";
import { type Handler, type Handlers, joinHandlers, type PageRequest } from "../handlers.ts";
import { setAccessToken } from "../services/access-token.ts";
import { pictureHandlers } from "../storage/pictures/picture-handlers.ts";
import { projectHandlers } from "../storage/project-handlers.ts";
import { takeHandlers } from "../storage/take-handlers.ts";
import type { Studio } from "../studio.ts";
import { screenplayHandlers } from "../write/screenplay-handlers.ts";
import { answersUntilBuilt } from "./answers-until-built.ts";
import { handleLocalProtocol } from "./local-files.ts";
import { loadMarkupConfig } from "./markup.ts";
import { savedSessionHandlers } from "./saved-session.ts";
import { shellHandlers } from "./shell-handlers.ts";
import { announceSleep } from "./sleep.ts";
import { updateListeners } from "./updates.ts";
import { updateWindowTitle } from "./window-title.ts";

type MessageListeners = { [Channel in MessageChannel]?: (argument: unknown) => void };

/** Connects every channel of the bridge to whoever serves it. */
export function registerIpcHandlers(studio: Studio): void {
  loadMarkupConfig(studio);
  const handlers = joinHandlers(
    shellHandlers(studio),
    savedSessionHandlers(studio),
    adminMailHandlers(studio),
    projectHandlers(studio),
    takeHandlers(studio),
    pictureHandlers(studio),
    castHandlers(studio),
    restyleHandlers(studio),
    videoHandlers(studio),
    screenplayHandlers(studio),
    answersUntilBuilt(studio),
  );
  const listeners: MessageListeners = {
    "auth:sync-token": (token) => setAccessToken(studio, token),
    ...updateListeners(studio),
  };
  studio.onFilmChange = () => updateWindowTitle(studio);
  studio.onFilmChange();
  announceSleep(studio);
  servePages(studio, handlers, listeners);
}

function servePages(studio: Studio, handlers: Handlers, listeners: MessageListeners): void {
  studio.desktop.serve({
    file: handleLocalProtocol,
    async request({ channel, argument, about, window }) {
      const handler = handlers[channel as RequestChannel] as Handler<never> | undefined;
      if (!handler) throw new Error(`No handler for ${channel} yet`);
      const request: PageRequest = {
        about: about as ProjectAddress | undefined,
        push: (event, payload) => window.push(event, payload),
      };
      return handler(argument as never, request);
    },
    message({ channel, argument }) {
      listeners[channel as MessageChannel]?.(argument);
    },
  });
}
