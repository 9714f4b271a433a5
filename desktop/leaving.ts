import type { CDPSession, Page } from "puppeteer-core";
import { isForeign } from "./foreign-pages.ts";

type Reason = "close" | "reload";

/** Whether the window may go, or load its page anew: the studio is asked first, also when the browser's own buttons and
 *  keys are used. */
export interface Leaving {
  readonly hasCrashed: boolean;
  /** Asks once, however often the user presses; the answer lets the window go. So does the loss of its page meanwhile:
   *  nothing is left to save, and nobody could answer. */
  ask(reason: Reason): Promise<boolean>;
  pageCrashed(): void;
  pageClosed(): void;
}

export function followLeaving(
  page: Page,
  session: CDPSession,
  studio: {
    mayLeave(reason: Reason): Promise<boolean>;
    close(): Promise<boolean>;
    reload(): Promise<boolean>;
  },
): Leaving {
  /** A question is out; the browser's own one waits for its answer. */
  let asked: Promise<boolean> | null = null;
  let mayLeave = false;
  let isReloading = false;
  /** The page is about to become that of another site. */
  let isStraying = false;
  let hasCrashed = false;
  let pageLost = Promise.withResolvers<true>();

  session.on("Page.frameStartedNavigating", (event) => {
    isReloading = event.navigationType.startsWith("reload");
  });
  session.on("Page.frameRequestedNavigation", ({ url, reason }) => {
    isStraying = isForeign(url);
    // By the page itself: that begins only after the question.
    if (reason === "reload") isReloading = true;
  });
  session.on("Page.frameNavigated", ({ frame }) => {
    if (frame.parentId) return;
    hasCrashed = false;
    pageLost = Promise.withResolvers();
    mayLeave = false;
    isReloading = false;
    isStraying = false;
  });
  page.on("dialog", async (dialog) => {
    if (dialog.type() !== "beforeunload") {
      await dialog.dismiss();
    } else if (mayLeave) {
      await dialog.accept();
    } else {
      const wanted = { isReloading, isStraying };
      isReloading = false;
      isStraying = false;
      await dialog.dismiss();
      if (wanted.isReloading) await studio.reload();
      else if (!wanted.isStraying) await studio.close();
    }
  });

  return {
    get hasCrashed() {
      return hasCrashed;
    },
    ask(reason) {
      if (hasCrashed) return Promise.resolve(true);
      asked ??= Promise.race([studio.mayLeave(reason), pageLost.promise])
        .catch(() => true)
        .then((may) => {
          mayLeave = may;
          return may;
        })
        .finally(() => {
          asked = null;
        });
      return asked;
    },
    pageCrashed() {
      hasCrashed = true;
      pageLost.resolve(true);
    },
    pageClosed() {
      pageLost.resolve(true);
    },
  };
}
